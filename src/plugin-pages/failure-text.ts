import { isRecord } from '../core/records/intake';

/** The text of a failure; the hub's come as plain records, and a request that nobody answers fails with nothing. */
export function failureText(failure: unknown, otherwise: string): string {
  const { message } = isRecord(failure) ? failure : {};
  return (typeof message === 'string' && message) || otherwise;
}
