import type { PluginListenerHandle } from '@capacitor/core';
import { nativePlugin } from './native-plugin';

export interface VeskSpeechPlugin {
  /** `available` false: recognition can't run, and `reason` says why. A rejection means the same. */
  start(options: { locale: string }): Promise<{ available?: boolean; reason?: string }>;
  stop(): Promise<void>;
  addListener(
    event: 'partial' | 'final',
    listener: (event: { text: string }) => void,
  ): Promise<PluginListenerHandle>;
  addListener(event: 'error' | 'status', listener: (event: unknown) => void): Promise<PluginListenerHandle>;
}

/** Speech recognition on the phone itself. */
export const VeskSpeech = nativePlugin<VeskSpeechPlugin>('VeskSpeech', () =>
  import('./vesk-speech-web').then(({ VeskSpeechWeb }) => new VeskSpeechWeb()),
);
