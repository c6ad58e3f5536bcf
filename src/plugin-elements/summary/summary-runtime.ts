import { injectRuntime } from '../inject';
import { defineSummaryElement } from './summary-element';

/** Defines `vesk-summary` in this document: call it before the first screen that draws one. */
export function installSummaryRuntime(): void {
  defineSummaryElement();
}

/** Brings `vesk-summary` into a plugin's document that uses it. */
export function injectSummaryRuntime(document: string): string {
  return injectRuntime(document, ['vesk-summary'], 'data-vesk-summary-runtime', defineSummaryElement);
}
