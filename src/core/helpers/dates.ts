/**
 * Writes a local date by swapping the letters of a pattern for padded digits.
 */
const two = (value: number) => String(value).padStart(2, '0');

/** A local date in digits: `dateText(new Date(), 'dd.MM.yyyy HH:mm:ss')`. */
export function dateText(date: Date, pattern: string): string {
  const parts: Record<string, string> = {
    yyyy: String(date.getFullYear()),
    yy: two(date.getFullYear() % 100),
    MM: two(date.getMonth() + 1),
    dd: two(date.getDate()),
    HH: two(date.getHours()),
    mm: two(date.getMinutes()),
    ss: two(date.getSeconds()),
  };
  // `yyyy` stands before `yy`, or 2024 would come out as 2424.
  return pattern.replace(/yyyy|yy|MM|dd|HH|mm|ss/g, (part) => parts[part]);
}
