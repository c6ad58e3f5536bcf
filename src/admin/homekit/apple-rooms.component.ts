/*
 * Prepares the texts and conditions for a template about the room plan: whether a home must still
 * be chosen, what the plan would change and how the last run ended. The plan itself belongs to
 * `bridge.rooms`; the component keeps only which room is open. A choice is written straight into
 * the match, and the counts follow from there.
 */
import { Component, Input } from '@angular/core';
import { fillText } from '../../assets/texts';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import type { SelectOption } from '../../ui-kit/base/forms';
import { ButtonComponent } from '../../ui-kit/button/button.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { SelectComponent } from '../../ui-kit/select/select.component';
import type { Bridge } from './bridge';
import { HomeSelectComponent } from './home-select.component';
import { movesOf, type HomeKitRoomMatch } from './room-plan';

/** Where the bridge's accessories are in Apple Home, and where they could be. */
@Component({
  selector: 'app-apple-rooms',
  imports: [ButtonComponent, HomeSelectComponent, SelectComponent, SvgIconComponent],
  templateUrl: './apple-rooms.component.html',
  styleUrls: ['./section.css', './apple-rooms.component.css'],
})
export class AppleRoomsComponent extends BaseControlComponent {
  @Input({ required: true }) bridge!: Bridge;

  /** The hub's room whose accessories are listed. */
  protected openZone: number | null = null;

  protected get texts() {
    return this.ui.lcl.homekit;
  }

  /**
   * A single home is selected by `loadHomes` itself, so the question arises only from two homes
   * on.
   */
  protected get mustChooseHome(): boolean {
    const { busy, inProgress, rooms } = this.bridge;
    return (rooms.appleHomes?.length ?? 0) > 1 && !rooms.selectedAppleHome && !busy && !inProgress;
  }

  protected get applyTitle(): string {
    return fillText(this.texts.rooms_apply, '{count}', this.bridge.rooms.moveCount);
  }

  protected get result(): string {
    const { roomResult } = this.bridge.rooms;
    if (!roomResult) return '';
    const { moved, created, failed } = roomResult;
    const { rooms_created, rooms_moved, rooms_failed } = this.texts;
    // Zero created or failed gives 0, which the filter drops; the moved part is a text and stays
    // even at 0. With 3 moved, 0 created and 1 failed, two parts are joined.
    return [
      created && `${rooms_created} ${created}`,
      `${rooms_moved} ${moved}`,
      failed && `${rooms_failed} ${failed}`,
    ]
      .filter(Boolean)
      .join(' · ');
  }

  protected changeOf(match: HomeKitRoomMatch): string {
    const { rooms_already, rooms_move_count, rooms_skip } = this.texts;
    if (!match.roomId) return rooms_skip;
    const moves = movesOf(match).length;
    // What needs no move is there already: 5 accessories with 2 moves leave 3.
    return `${rooms_move_count} ${moves} · ${rooms_already} ${match.accessories.length - moves}`;
  }

  protected choose(match: HomeKitRoomMatch, option?: SelectOption): void {
    // An empty id means that this room is skipped.
    match.roomId = String(option?.id ?? '');
    // The old result belongs to the plan before this choice.
    this.bridge.rooms.roomResult = null;
  }
}
