/** Pictures that the home sends as data: drawn here, so that nothing has to be fetched. */

const svg = (width: number, height: number, content: string): string =>
  'data:image/svg+xml,' +
  encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${content}</svg>`,
  );

/** A record cover in one colour of the wheel. */
export function cover(hue: number): string {
  return svg(
    300,
    300,
    `<path fill="hsl(${hue} 32% 22%)" d="M0 0h300v300H0z"/>` +
      `<circle cx="205" cy="95" r="52" fill="hsl(${hue} 62% 74%)"/>` +
      `<path fill="hsl(${hue} 40% 36%)" d="M0 210c60-44 96-44 150 0s96 40 150 0v90H0z"/>` +
      `<path fill="hsl(${hue} 44% 50%)" d="M0 246c58-32 98-30 150 0s98 30 150 0v54H0z"/>`,
  );
}

/** What the vacuum cleaner knows of the ground floor; the share that it has cleaned is tinted. */
export function floorPlan(cleaned: number): string {
  const rooms = [
    [20, 20, 210, 150],
    [238, 20, 142, 150],
    [20, 178, 120, 102],
    [148, 178, 110, 102],
    [266, 178, 114, 102],
  ];
  const done = Math.round((cleaned / 100) * rooms.length);
  return svg(
    400,
    300,
    `<path fill="#181e24" d="M0 0h400v300H0z"/>` +
      rooms
        .map(
          ([x, y, width, height], index) =>
            `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="6" fill="${index < done ? '#4b6f8a' : '#2c3640'}"/>`,
        )
        .join('') +
      `<path fill="#181e24" d="M120 168h34v12h-34zM228 80h12v34h-12zM290 168h34v12h-34zM138 214h12v30h-12z"/>` +
      `<circle cx="352" cy="250" r="9" fill="#c3e5fe"/><circle cx="352" cy="250" r="4" fill="#0e1a29"/>`,
  );
}
