/*
 * Hands sound calls on to the phone shell's NativeAudio plugin under ids that the caller chooses.
 * A sound is first preloaded from its path; play, loop, stop and unload then name it by the id
 * alone.
 */
import { Injectable } from '@angular/core';
import { nativePlugin } from './native-plugin';

interface NativeAudioPlugin {
  preload(options: {
    assetId: string;
    assetPath: string;
    volume: number;
    audioChannelNum: number;
    isUrl: boolean;
  }): Promise<void>;
  play(options: { assetId: string }): Promise<void>;
  loop(options: { assetId: string }): Promise<void>;
  stop(options: { assetId: string }): Promise<void>;
  unload(options: { assetId: string }): Promise<void>;
}

/** Sound files played by the phone itself. Every call rejects where there is no such player. */
@Injectable({ providedIn: 'root' })
export class NativeAudio {
  /**
   * Making this loads nothing yet: the plugin library is fetched with the first call.
   */
  private readonly plugin = nativePlugin<NativeAudioPlugin>('NativeAudio');

  /**
   * The one call that takes the path, so the id given here must be repeated exactly in the others.
   */
  preload(assetId: string, assetPath: string): Promise<void> {
    return this.plugin.preload({ assetId, assetPath, volume: 1, audioChannelNum: 1, isUrl: false });
  }

  play(assetId: string): Promise<void> {
    return this.plugin.play({ assetId });
  }

  loop(assetId: string): Promise<void> {
    return this.plugin.loop({ assetId });
  }

  stop(assetId: string): Promise<void> {
    return this.plugin.stop({ assetId });
  }

  unload(assetId: string): Promise<void> {
    return this.plugin.unload({ assetId });
  }
}
