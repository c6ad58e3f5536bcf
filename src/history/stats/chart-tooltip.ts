/*
 * Shows what a bar or a point of a chart says in an HTML box beside the canvas, not on it.
 * Chart.js hands its tooltip model to `show`, which asks `boxOf` for the one box that is used
 * again and again, fills it with a new table and then places it by its measured size. Texts enter
 * as text nodes, so markup in a name stays plain text.
 */
import type { TooltipModel } from 'chart.js';

export interface TooltipContext {
  chart: { canvas: HTMLCanvasElement };
  tooltip: TooltipModel<'bar' | 'line'>;
}

const GAP = 12;
const BOX = {
  position: 'absolute',
  padding: '6px 10px',
  transform: 'translateX(-50%)',
  transition: 'opacity 0.1s, left 0.1s, top 0.1s',
  borderRadius: '3px',
  color: 'var(--player-on-accent)',
  background: 'var(--tooltip-background)',
  font: 'var(--font-label)',
  textAlign: 'start',
  whiteSpace: 'nowrap',
  pointerEvents: 'none',
};
const SQUARE = {
  display: 'inline-block',
  width: '10px',
  height: '10px',
  marginRight: '10px',
  border: '2px solid',
  boxSizing: 'border-box',
};

/** What a bar or a point says, in a box above it. Made of texts: names come from the hub. */
export class ChartTooltip {
  private box?: HTMLElement;

  /** @param line replaces the chart's own words for an item */
  constructor(private readonly line: (label: string) => string | null) {}

  /**
   * An arrow property, so that it keeps its `this` when handed over as a bare callback.
   */
  readonly show = ({ chart: { canvas }, tooltip }: TooltipContext): void => {
    const box = this.boxOf(canvas);
    // An opacity of zero means nothing is pointed at; the old rows stay in the box while it fades
    // out.
    if (!tooltip.opacity) {
      box.style.opacity = '0';
      return;
    }
    const table = document.createElement('table');
    const add = (text: string, color?: { background: string; border: string }, heading = false) => {
      const cell = table.insertRow().appendChild(document.createElement(heading ? 'th' : 'td'));
      cell.style.textAlign = 'start';
      if (color) {
        const square = cell.appendChild(document.createElement('i'));
        Object.assign(square.style, SQUARE, { background: color.background, borderColor: color.border });
      }
      cell.append(text);
    };
    const device = (tooltip.dataPoints?.[0]?.dataset as { deviceName?: string } | undefined)?.deviceName;
    for (const title of tooltip.title ?? []) add(title);
    if (device) add(device, undefined, true);
    tooltip.body.forEach(({ lines }, index) => {
      const { backgroundColor, borderColor } = tooltip.labelColors[index];
      const color = { background: String(backgroundColor), border: String(borderColor) };
      add(this.line(tooltip.dataPoints[index].label) ?? lines.join(' '), color);
    });
    box.replaceChildren(table);
    // Measured only now, with the new rows in place. `left` is the middle of the box because of
    // its `translateX(-50%)`, so it stays half a width from both edges: on a canvas of 300 with a
    // box of 120, a caret at 20 gives 60 and one at 290 gives 240.
    const half = box.offsetWidth / 2;
    const x = Math.min(Math.max(tooltip.caretX, half), canvas.clientWidth - half);
    Object.assign(box.style, {
      opacity: '1',
      left: `${canvas.offsetLeft + x}px`,
      // Above the point, or below where the page ends.
      top: `${canvas.offsetTop + tooltip.caretY + (tooltip.caretY > box.offsetHeight ? -GAP - box.offsetHeight : GAP)}px`,
    });
  };

  private boxOf(canvas: HTMLCanvasElement): HTMLElement {
    // A box that has left the page together with its parent is replaced by a new one next to the
    // current canvas.
    if (!this.box?.isConnected) {
      this.box = document.createElement('div');
      this.box.ariaHidden = 'true';
      Object.assign(this.box.style, BOX);
      canvas.parentElement!.append(this.box);
    }
    return this.box;
  }
}
