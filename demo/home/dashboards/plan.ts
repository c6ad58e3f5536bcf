import { model } from '../device';
import { text } from '../text';

export type Item = Record<string, unknown> & { type: string };

interface Place {
  colStart: number;
  colEnd: number;
  rowStart: number;
  rowEnd: number;
}

/**
 * Where items stand, drawn row by row: "2 clock:7 camera:9" is two rows high, with the clock seven columns wide. A name
 * that goes on in the next line goes on in the grid; "." leaves a hole.
 */
export function plan(...lines: string[]): Record<string, Place> {
  const places: Record<string, Place> = {};
  let row = 1;
  for (const line of lines) {
    const [height, ...parts] = line.split(/\s+/);
    const next = row + Number(height);
    let column = 1;
    for (const part of parts) {
      const [name, width = '1'] = part.split(':');
      const end = column + Number(width);
      if (name !== '.') {
        places[name] ??= { colStart: column, colEnd: end, rowStart: row, rowEnd: next };
        places[name].rowEnd = next;
      }
      column = end;
    }
    row = next;
  }
  return places;
}

const tracks = (count: number) => `repeat(${count}, minmax(0, 1fr))`;

/** A grid that fills the window: nobody scrolls a panel on the wall. Low windows of a desk do. */
export const panel = (columns: number, rows = 12) => ({
  columns: tracks(columns),
  rows: tracks(rows),
  rowGap: '12px',
  columnGap: '12px',
  marginTop: '0px',
  marginBottom: '16px',
  marginLeft: '24px',
  marginRight: '24px',
  minHeight: '740px',
});

/** Another arrangement for windows of some widths, as high as its content. */
export const arrangement = (
  columns: number,
  bounds: { minViewportWidth?: number; maxViewportWidth: number | string },
  items: Record<string, Place>,
) => ({
  ...bounds,
  columns: tracks(columns),
  rows: 'auto',
  height: 'auto',
  marginLeft: '16px',
  marginRight: '16px',
  items,
});

/** Gives each item its key and its place. */
export const placed = (places: Record<string, Place>, items: Record<string, Item>): Item[] =>
  Object.entries(items).map(([key, item]) => ({ key, ...item, ...places[key] }));

/** A live value of some device, as texts and cells of dashboards name it. */
export const live = (ident: string, field: string) => ({ model: model(field), ident });

/** Shows whether a device is on; a tap switches it over. */
export const switchCell = (ident: string) => ({
  ...live(ident, 'power'),
  textOn: text('Вкл.', 'On'),
  textOff: text('Выкл.', 'Off'),
  stateOn: 'on',
  stateOff: 'off',
  badge: true,
  command: 'power',
  commandIdent: ident,
  commandValueModel: `device.:ident=${ident}.status.power`,
  toggleValue: true,
});
