/*
 * Turns a click on a list row into onSelect and offers edit and delete as two further events. None
 * of them carries a payload, so the caller has to know which item the row stands for. The row
 * keeps no selection of its own: the host has the class active only while item.selected is truthy.
 */
import { Component, EventEmitter, Input, Output } from '@angular/core';
import { BaseControlComponent } from '../../../ui-kit/base/base-control.component';
import { ButtonComponent } from '../../../ui-kit/button/button.component';
import { SvgIconComponent } from '../../../ui-kit/icon/svg-icon.component';

/** A card with a name and two values, each under what it is. */
@Component({
  selector: 'app-list-device-item',
  imports: [ButtonComponent, SvgIconComponent],
  templateUrl: './list-device-item.component.html',
  styleUrl: './list-device-item.component.css',
  host: { '[class.active]': 'item?.selected', '(click)': 'select()' },
})
export class ListDeviceItemComponent extends BaseControlComponent {
  @Input() item?: { selected?: boolean } | null;
  @Input() itemIcon?: string | null;
  @Input() itemIconColor?: Record<string, boolean> | null;
  @Input() itemTitle?: string | null;
  @Input() itemParameter?: string | null;
  @Input() itemValue?: unknown;
  @Input() zoneParameter?: string | null;
  @Input() itemZone?: unknown;
  /** Accepted from callers; it changes nothing. */
  @Input() changeMode?: boolean;

  @Output() onSelect = new EventEmitter<void>();
  @Output() onEdit = new EventEmitter<void>();
  @Output() onDelete = new EventEmitter<void>();

  protected iconClasses: Record<string, boolean> = {};

  override onInit(): void {
    // A copy taken when onInit runs, so later changes to itemIconColor do not reach it; null or
    // undefined spreads to an empty object.
    this.iconClasses = { ...this.itemIconColor };
  }

  protected select(): void {
    this.onSelect.emit();
  }

  protected edit(): void {
    this.onEdit.emit();
  }

  protected delete(): void {
    this.onDelete.emit();
  }
}
