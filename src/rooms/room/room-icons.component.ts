/*
 * Shows the readings of a room's sensors and, on request, a note that tells how old a reading is.
 * A note stands for a fixed time, is then marked as leaving, and is deleted once its animation is
 * over. It has one timer at a time, and its cancel always belongs to that timer.
 */
import { Component, Input } from '@angular/core';
import { hubNow } from '../../core/link/hub-clock';
import type { RoomSensorTile } from '../../core/records/home';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { LoaderLiteComponent } from '../../ui-kit/loader-lite/loader-lite.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { ageText, noteLeft, textWidth } from './sensor-notes';

/** The note of a stale reading, kept on the reading. */
interface Note {
  text: string;
  left: number;
  leaving: boolean;
  cancel: () => void;
}

const SHOWN = 3000;

/** What a room's sensors say. */
@Component({
  selector: 'app-room-icons',
  imports: [LoaderLiteComponent, SvgIconComponent],
  templateUrl: './room-icons.component.html',
  styleUrl: './room-icons.component.css',
  host: {
    '[class.overview]': 'overview',
    '[class.dashboard]': 'dashboard',
    '[style.--widest]': 'widest',
  },
})
export class RoomIconsComponent extends BaseControlComponent {
  @Input() visibleIcons: RoomSensorTile[] = [];
  @Input() parent?: HTMLElement;
  @Input() overview = false;
  @Input() dashboard = false;

  /**
   * Keyed by the tile object itself, so an equal reading in a new object has no note.
   */
  protected readonly notes = new Map<RoomSensorTile, Note>();

  /** All readings of a card are as large as the longest one can be. */
  protected get widest(): number {
    // The 1 also covers an empty list, for which Math.max alone would give -Infinity.
    return Math.max(1, ...this.visibleIcons.map(({ displayValue }) => textWidth(displayValue)));
  }

  protected showDesc(event: Event, entry: RoomSensorTile): void {
    event.stopPropagation();
    const open = this.notes.get(entry);
    if (open && !open.leaving) {
      this.close(entry);
      return;
    }
    for (const other of this.notes.keys()) if (other !== entry) this.close(other);
    // A note that is still leaving has a deletion ahead, which would otherwise remove the new note
    // under the same key.
    open?.cancel();
    const mark = (event.currentTarget as HTMLElement).getBoundingClientRect();
    const card = (this.parent ?? this.element.nativeElement).getBoundingClientRect();
    this.notes.set(entry, {
      text: ageText(entry.updated_at, hubNow(this.socket.data), this.ui.lcl),
      left: noteLeft(mark, card),
      leaving: false,
      cancel: this.after(SHOWN, () => this.close(entry)),
    });
  }

  private close(entry: RoomSensorTile): void {
    const note = this.notes.get(entry);
    // A second close must not start the leaving time again.
    if (!note || note.leaving) return;
    note.cancel();
    note.leaving = true;
    note.cancel = this.after(this.storage.animationTimeout, () => this.notes.delete(entry));
  }
}
