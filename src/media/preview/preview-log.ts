import { redactAddress } from '../../core/helpers/redact';

/** One line for each step on the way to a picture: whoever looks after the hub finds out why a camera stays dark. */
export function previewLog(event: string, ident: string, details: Record<string, unknown> = {}): void {
  console.log('[camera-preview-client-debug]', redactAddress(JSON.stringify({ event, ident, ...details })));
}
