const KB = 1024;
const MB = 1024 * KB;

/** The number cut, not rounded. */
const cut = (value: number, decimals: number): number => Math.floor(value * 10 ** decimals) / 10 ** decimals;

function display(count: number): string {
  if (count > MB) return `${cut(count / MB, 2)} MB`;
  if (count > KB) return `${cut(count / KB, 1)} KB`;
  return `${count} B`;
}

/** How much went over the link since the start. */
export class Traffic {
  bytes_in = 0;
  bytes_out = 0;
  display_bytes_in = '';
  display_bytes_out = '';

  add(counter: 'bytes_in' | 'bytes_out', bytes: number): void {
    this[counter] += bytes;
    this[`display_${counter}`] = display(this[counter]);
  }
}
