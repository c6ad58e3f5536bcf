import type { NgZone } from '@angular/core';
import type { SocketService } from '../../core/link/socket.service';
import type { ErrorService } from '../../core/log/error.service';
import type { DashboardDefinition, DashboardItem } from '../../core/records/dashboards';
import type { UiService } from '../../core/ui/ui.service';
import { followPointer } from '../pointer';
import type { KeyStep } from './edit-item.component';
import { dragStep, type Box, type Cells, type Point } from './grid-drag';

/** What is edited: the dashboard, and how many cells its grid has at the moment. */
export interface EditedGrid extends Cells {
  dashboard: DashboardDefinition;
}

type Lines = Record<'rowStart' | 'rowEnd' | 'colStart' | 'colEnd', unknown>;

const linesOf = ({ rowStart, rowEnd, colStart, colEnd }: DashboardItem): Lines => ({
  rowStart,
  rowEnd,
  colStart,
  colEnd,
});

/** Moves and resizes items by hand, and tells the hub where they stand when they are let go. */
export class GridEditor {
  /** The item that somebody moves, or has moved last. */
  moved: DashboardItem | null = null;

  private release = (): void => {};
  /** Where that is. */
  private held?: Lines;
  private readonly used = new WeakMap<DashboardDefinition, Cells>();

  constructor(
    private readonly ui: Pick<UiService, 'blockSwipe' | 'names' | 'setContentScrollY'>,
    private readonly socket: Pick<SocketService, 'postData' | 'away'>,
    private readonly errors: Pick<ErrorService, 'onException'>,
    private readonly zone: Pick<NgZone, 'run' | 'runOutsideAngular'>,
    private readonly grid: () => EditedGrid | null,
  ) {}

  /** A handle was pressed: the item follows the pointer until that is let go, wherever that may be. */
  grab(event: PointerEvent, mode: number, item: DashboardItem, container: HTMLElement): void {
    if (event.button !== 0 || this.isRefused()) return;
    this.release();
    let changed = false;
    const before = linesOf(item);
    this.take(item);
    this.ui.setContentScrollY(false);
    this.zone.runOutsideAngular(() => {
      this.release = followPointer(event, this.ui, {
        move: ({ clientX: x, clientY: y }) => {
          if (!this.step(item, mode, { x, y }, container.getBoundingClientRect())) return;
          changed = true;
          // The next move is measured against the box at its new place.
          this.zone.run(() => {});
        },
        end: () =>
          this.zone.run(() => {
            this.ui.setContentScrollY(true);
            if (!changed) return;
            if (this.isRefused()) Object.assign(item, (this.held = before));
            else this.send(item);
          }),
      });
    });
  }

  /** The same by the arrow keys: one cell for each press. */
  nudge(item: DashboardItem, { mode, x, y }: KeyStep): void {
    if (this.isRefused()) return;
    const width = Number(item['colEnd']) - Number(item['colStart']);
    const height = Number(item['rowEnd']) - Number(item['rowStart']);
    const beyond = (step: number, size: number) => (step > 0 ? size + 2 : step < 0 ? -1 : size);
    const pointer = { x: beyond(x, width), y: beyond(y, height) };
    if (this.step(item, mode, pointer, { left: 0, top: 0, width, height })) this.send(item);
  }

  /** The dashboard has come anew, perhaps from before the last move: the hand wins. */
  followHub(): void {
    if (this.moved) Object.assign(this.moved, this.held);
  }

  end(): void {
    this.release();
    this.moved = null;
  }

  private isRefused(): boolean {
    if (this.socket.away) this.tellNotSent();
    return this.socket.away;
  }

  private readonly tellNotSent = (): void => this.errors.onException('error', this.ui.names.notConnected);

  private step(item: DashboardItem, mode: number, pointer: Point, box: Box): boolean {
    const grid = this.grid();
    if (!grid || !dragStep(item, mode, pointer, box, this.cells(grid))) return false;
    this.take(item);
    return true;
  }

  private take(item: DashboardItem): void {
    this.moved = item;
    this.held = linesOf(item);
  }

  /** A grid may have more rows than it lists: what was moved up from there finds its way back. */
  private cells({ dashboard, columns, rows }: EditedGrid): Cells {
    const used = this.used.get(dashboard) ?? { columns: 0, rows: 0 };
    const last = (line: string) => dashboard.items.map((item) => Number(item[line]) - 1 || 0);
    used.columns = Math.max(used.columns, ...last('colEnd'));
    used.rows = Math.max(used.rows, ...last('rowEnd'));
    this.used.set(dashboard, used);
    return { columns: Math.max(columns, used.columns), rows: Math.max(rows, used.rows) };
  }

  private send(item: DashboardItem): void {
    const dashboard = this.grid()?.dashboard;
    const index = dashboard?.items.indexOf(item) ?? -1;
    // Somebody may have taken it off the dashboard meanwhile.
    if (!dashboard || index < 0) return;
    const { ownIdent, type } = item;
    const value = { index, ident: ownIdent.length ? ownIdent : undefined, type, ...linesOf(item) };
    const data = { ident: dashboard.ident, command: 'position', value };
    this.socket.postData({ path: 'device2', data }, this.tellNotSent);
  }
}
