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
    protected socket: WebSocket;
    start(): void;
    protected onMessage(event: MessageEvent<ArrayBuffer>): void;
    protected onClose(event: Event): void;
  }

  export class Player {
    constructor(url: string, options: MpegOptions);
    readonly source: WebSocketSource;
    readonly video: VideoDecoder;
    readonly renderer: { render(...planes: unknown[]): void; renderProgress(progress: number): void };
    play(): void;
    stop(): void;
    destroy(): void;
  }

  /** The data that wait to be decoded; places in them are counted in bits. */
  export interface BitBuffer {
    index: number;
    /** Counted in bytes. */
    readonly byteLength: number;
    has(count: number): boolean;
    findNextStartCode(): number;
    findStartCode(code: number): number;
  }

  export class VideoDecoder {
    constructor(options: { streaming: boolean });
    readonly bits: BitBuffer;
    /** Without one it waits for the next picture that needs none before it. */
    hasSequenceHeader: boolean;
    connect(renderer: {
      resize(width: number, height: number): void;
      render(...planes: unknown[]): void;
    }): void;
    write(time: number, buffers: Uint8Array[]): void;
    decode(): boolean;
    readHuffman(codes: Int16Array): number;
  }

  const JSMpeg: {
    Decoder: { MPEG1Video: typeof VideoDecoder };
    Player: typeof Player;
    Source: { WebSocket: typeof WebSocketSource };
  };
  export default JSMpeg;
}
