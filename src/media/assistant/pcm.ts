/** Samples from -1 to 1 as signed whole numbers of 16 bits. */
export function pcm16(samples: Float32Array): Int16Array<ArrayBuffer> {
  const pcm = new Int16Array(samples.length);
  for (let at = 0; at < samples.length; at++) {
    const sample = Math.max(-1, Math.min(1, samples[at]));
    pcm[at] = sample * (sample < 0 ? 32768 : 32767);
  }
  return pcm;
}

/** What the head of a WAV file says of the sound; nothing where the data is too short to have one. */
export function wavFormat(data: ArrayBuffer) {
  if (data.byteLength < 36) return null;
  const head = new DataView(data);
  return {
    sampleRate: head.getUint32(24, true),
    bits: head.getUint16(34, true),
    channels: head.getUint16(22, true),
  };
}
