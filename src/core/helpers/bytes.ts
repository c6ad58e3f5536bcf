/** Not part of every browser yet. */
interface Base64Bytes extends Uint8Array {
  toBase64?: () => string;
}

export function arrayBufferToBase64(buffer: ArrayBuffer | Uint8Array): string {
  const bytes: Base64Bytes = new Uint8Array(buffer);
  if (bytes.toBase64) return bytes.toBase64();
  let text = '';
  // One call with all bytes as arguments could exceed the engine's limit; 200,001 bytes go in
  // seven pieces of at most 32,768.
  for (let at = 0; at < bytes.length; at += 0x8000) {
    text += String.fromCharCode(...bytes.subarray(at, at + 0x8000));
  }
  return btoa(text);
}
