// Runs beside the page, in the browser's audio thread: hands the microphone's sound on in pieces of one size.
class Samples extends AudioWorkletProcessor {
  constructor({ processorOptions: { size } }) {
    super();
    this.size = size;
    this.begin();
  }

  begin() {
    this.piece = new Float32Array(this.size);
    this.filled = 0;
  }

  process([[channel]]) {
    if (!channel) return true;
    for (let at = 0; at < channel.length;) {
      const part = channel.subarray(at, at + this.size - this.filled);
      this.piece.set(part, this.filled);
      this.filled += part.length;
      at += part.length;
      if (this.filled < this.size) continue;
      this.port.postMessage(this.piece, [this.piece.buffer]);
      this.begin();
    }
    return true;
  }
}

registerProcessor('samples', Samples);
