/** A SIP message: a first line, fields in any case, and a text below them. */
export interface SipMessage {
  /** "REGISTER sip:home SIP/2.0", or "SIP/2.0 200 OK". */
  start: string;
  /** By their names in small letters. */
  fields: Record<string, string>;
  body: string;
}

export function parse(text: string): SipMessage {
  const [head, ...rest] = text.split('\r\n\r\n');
  const [start, ...lines] = head.split('\r\n');
  const fields = Object.fromEntries(
    lines.map((line) => {
      const colon = line.indexOf(':');
      return [line.slice(0, colon).trim().toLowerCase(), line.slice(colon + 1).trim()];
    }),
  );
  return { start, fields, body: rest.join('\r\n\r\n') };
}

export function write(start: string, fields: Record<string, string | undefined>, body = ''): string {
  const lines = Object.entries({ ...fields, 'Content-Length': String(Buffer.byteLength(body)) })
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => `${name}: ${value}`);
  return [start, ...lines, '', body].join('\r\n');
}

/** The quoted and plain values of a field such as `Digest realm="home", nc=00000001`. */
export const valuesOf = (field = ''): Record<string, string> =>
  Object.fromEntries(
    [...field.matchAll(/(\w+)=(?:"([^"]*)"|([^\s,]+))/g)].map(([, name, a, b]) => [name, a ?? b]),
  );
