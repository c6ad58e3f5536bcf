/** The two players' packages bring no types for what is used of them. */

declare module 'hls.js/light' {
  export { default } from 'hls.js';
}

declare module '@cycjimmy/jsmpeg-player' {
  export interface MpegOptions {
    canvas: HTMLCanvasElement;
    source: typeof WebSocketSource;
    audio: boolean;
    videoBufferSize: number;
    disableGl: boolean;
    disableWebAssembly: boolean;
    preserveDrawingBuffer: boolean;
    pauseWhenHidden: boolean;
  }

  export class WebSocketSource {
    constructor(url: string, options: MpegOptions);
    url: string;
    protected onMessage(event: MessageEvent<ArrayBuffer>): void;
  }

  export class Player {
    constructor(url: string, options: MpegOptions, hooks: { load?(): void });
    readonly source: WebSocketSource;
    readonly renderer: { renderProgress(progress: number): void };
    play(): void;
    stop(): void;
    destroy(): void;
  }

  export class BitBuffer {
    findNextStartCode(): number;
    findStartCode(code: number): number;
  }

  const JSMpeg: {
    BitBuffer: typeof BitBuffer;
    Player: typeof Player;
    Source: { WebSocket: typeof WebSocketSource };
  };
  export default JSMpeg;
}
