import type { NgZone } from '@angular/core';
import type { SocketService } from '../../core/link/socket.service';
import type { DashboardDefinition, DashboardItem } from '../../core/records/dashboards';
import type { UiService } from '../../core/ui/ui.service';
import { followPointer } from '../pointer';
import type { KeyStep } from './edit-item.component';
import { dragStep, type Cells } from './grid-drag';

/** What is edited: the dashboard, and how many cells its grid has at the moment. */
export interface EditedGrid extends Cells {
  dashboard: DashboardDefinition;
}

/** Moves and resizes items by hand, and tells the hub where they stand when they are let go. */
export class GridEditor {
  private release = (): void => {};

  constructor(
    private readonly ui: Pick<UiService, 'blockSwipe' | 'setContentScrollY'>,
    private readonly socket: Pick<SocketService, 'postData'>,
    private readonly zone: Pick<NgZone, 'run' | 'runOutsideAngular'>,
    private readonly grid: () => EditedGrid | null,
  ) {}

  /** A handle was pressed: the item follows the pointer until that is let go, wherever that may be. */
  grab(event: PointerEvent, mode: number, item: DashboardItem, index: number, container: HTMLElement): void {
    if (event.button !== 0) return;
    event.stopPropagation();
    this.release();
    let changed = false;
    this.ui.setContentScrollY(false);
    this.zone.runOutsideAngular(() => {
      this.release = followPointer(event, this.ui, {
        move: ({ clientX: x, clientY: y }) => {
          const cells = this.grid();
          if (!cells || !dragStep(item, mode, { x, y }, container.getBoundingClientRect(), cells)) return;
          changed = true;
          // The next move is measured against the box at its new place.
          this.zone.run(() => {});
        },
        end: () => {
          this.ui.setContentScrollY(true);
          if (changed) this.send(item, index);
        },
      });
    });
  }

  /** The same by the arrow keys: one cell for each press. */
  nudge(item: DashboardItem, index: number, { mode, x, y }: KeyStep): void {
    const cells = this.grid();
    const width = Number(item['colEnd']) - Number(item['colStart']);
    const height = Number(item['rowEnd']) - Number(item['rowStart']);
    const beyond = (step: number, size: number) => (step > 0 ? size + 2 : step < 0 ? -1 : size);
    const pointer = { x: beyond(x, width), y: beyond(y, height) };
    if (cells && dragStep(item, mode, pointer, { left: 0, top: 0, width, height }, cells))
      this.send(item, index);
  }

  end(): void {
    this.release();
  }

  private send(item: DashboardItem, index: number): void {
    const dashboard = this.grid()?.dashboard;
    if (!dashboard) return;
    const { ownIdent, type, rowStart, rowEnd, colStart, colEnd } = item;
    const value = {
      index,
      ident: ownIdent.length ? ownIdent : undefined,
      type,
      rowStart,
      rowEnd,
      colStart,
      colEnd,
    };
    this.socket.postData({ path: 'device2', data: { ident: dashboard.ident, command: 'position', value } });
  }
}
