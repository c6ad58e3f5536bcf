/*
 * Stands in for speech recognition in a browser: starting rejects, stopping does nothing.
 */
import { WebPlugin } from '@capacitor/core';
import type { VeskSpeechPlugin } from './vesk-speech';

export class VeskSpeechWeb extends WebPlugin implements VeskSpeechPlugin {
  async start(): Promise<never> {
    throw this.unimplemented('VeskSpeech is not available on web.');
  }

  async stop(): Promise<void> {}
}
