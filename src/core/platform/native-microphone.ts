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

/** The plugin forgets what it was told before: it gets all of it with each call. */
const optionsFor = (audioContext: AudioContext) => ({
  sampleRate: audioContext.sampleRate,
  bufferSize: 4096,
  channels: 1,
  format: 'PCM_16BIT',
  audioSourceType: 0,
  streamToWebAudio: true,
  audioContext,
});

/** The microphone of iPhones, whose web view gives none to a page of the application itself. */
@Injectable({ providedIn: 'root' })
export class NativeMicrophone {
  private get plugin(): AudioInput {
    const { audioinput } = window as { audioinput?: AudioInput };
    if (!audioinput) throw new NotAvailable('The microphone');
    return audioinput;
  }

  /** Must come before everything else. */
  async initialize(context: AudioContext): Promise<void> {
    const { plugin } = this;
    await new Promise<void>((resolve) => plugin.initialize(optionsFor(context), resolve));
  }

  /** Asks the user where he has not decided yet. */
  async permitted(): Promise<boolean> {
    const { plugin } = this;
    const isGiven = await new Promise<boolean>((resolve) => plugin.checkMicrophonePermission(resolve));
    return isGiven || new Promise<boolean>((resolve) => plugin.getMicrophonePermission(resolve));
  }

  /** Its sound runs into the node, which belongs to the context. */
  start(context: AudioContext, node: AudioNode): void {
    this.plugin.start(optionsFor(context));
    this.plugin.connect(node);
  }

  stop(): void {
    this.plugin.stop();
    this.plugin.disconnect();
  }
}
