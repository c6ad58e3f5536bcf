import { Injectable } from '@angular/core';
import { NotAvailable } from './native-plugin';

/** The iPhones' microphone plugin puts this on the page. */
interface AudioInput {
  initialize(options: object, done: () => void): void;
  checkMicrophonePermission(done: (isGiven: boolean) => void): void;
  getMicrophonePermission(done: (isGiven: boolean, message?: string) => void): void;
  start(options: object): void;
  stop(done?: () => void): void;
  connect(node: AudioNode): void;
  disconnect(): void;
}

const BUFFER = 4096;
const DEFAULT_SOURCE = 0;

/** The microphone of iPhones, whose web view gives none to a page of the application itself. */
@Injectable({ providedIn: 'root' })
export class NativeMicrophone {
  private get plugin(): AudioInput {
    const { audioinput } = window as { audioinput?: AudioInput };
    if (!audioinput) throw new NotAvailable('The microphone');
    return audioinput;
  }

  /** Must come before everything else. */
  async initialize(audioContext: AudioContext): Promise<void> {
    const { plugin } = this;
    const options = {
      sampleRate: audioContext.sampleRate,
      bufferSize: BUFFER,
      channels: 1,
      format: 'PCM_16BIT',
      audioSourceType: DEFAULT_SOURCE,
      audioContext,
    };
    await new Promise<void>((resolve) => plugin.initialize(options, resolve));
  }

  /** Asks the user where he has not decided yet. */
  async permitted(): Promise<boolean> {
    const { plugin } = this;
    const isGiven = await new Promise<boolean>((resolve) => plugin.checkMicrophonePermission(resolve));
    return isGiven || new Promise<boolean>((resolve) => plugin.getMicrophonePermission(resolve));
  }

  /** Streams into the context that it was initialised with. */
  start(node: AudioNode): void {
    this.plugin.start({ bufferSize: BUFFER, streamToWebAudio: true });
    this.plugin.connect(node);
  }

  stop(): void {
    this.plugin.stop();
    this.plugin.disconnect();
  }
}
