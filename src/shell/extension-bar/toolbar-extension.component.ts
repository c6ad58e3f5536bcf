import { Component, ElementRef, ViewChild } from '@angular/core';
import { lowWindow } from '../../core/helpers/dom';
import type { HeaderItem } from '../../core/ui/frames.service';
import { RoomComponent } from '../../rooms/room/room.component';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';

/** Beside the open tab so much of the next one stays in sight. */
const PEEK = 32;

/** The bar under the header: the tabs of the open page, or the sensors of the open room. */
@Component({
  selector: 'app-toolbar-extension',
  imports: [RoomComponent],
  templateUrl: './toolbar-extension.component.html',
  styleUrl: './toolbar-extension.component.css',
  host: {
    '[class.hidden]': 'ui.editMode',
    '[class.header]': 'frames.headerVisible',
    '[class.room]': 'frames.roomVisible2 && !lowWindow.matches',
    '[class.device]': 'frames.deviceVisible2',
    '[class.custom-device]': '!!ui.activeDevice',
    '[class.device-header]': '!!ui.activeDevice?.header_items?.length',
    '[class.device-settings-tabs]': 'deviceSettingsTabs',
    '[class.settings]': 'frames.frame === "settings" && frames.frameCurrent === "settings"',
  },
})
export class ToolbarExtensionComponent extends BaseControlComponent {
  /** There the sensors stand above the devices and scroll away with them. */
  protected readonly lowWindow = lowWindow;

  @ViewChild('strip') private strip?: ElementRef<HTMLElement>;

  override onInit(): void {
    this.listen(this.frames.toolbarSub(), (command) => {
      if (command === 'toolbar-hide') this.frames.headerVisible = false;
      if (command === 'toolbar-show') this.frames.updateHeaderItems();
    });
    this.listen(this.frames.headerSubject, ({ ident }) => this.showTab(`extensiom-item-${ident}`));
  }

  protected get tabs(): HeaderItem[] {
    return (this.frames.headerItems ?? []).filter((item) => item.visible?.() ?? true);
  }

  protected get deviceSettingsTabs(): boolean {
    const { frame, frameCurrent, subFrameCurrent } = this.frames;
    return frame === 'settings' && frameCurrent === 'settings' && subFrameCurrent === 'deviceFinalSettings';
  }

  protected select(item: HeaderItem): void {
    this.frames.frameSubUpdate();
    this.errors.log('ToolbarExtensionComponent.select', item.ident);
    setTimeout(() => this.ui.scroll());
    this.frames.headerSubject.next(item);
  }

  protected selectByKey(event: Event, item: HeaderItem): void {
    event.preventDefault();
    if (!(event as KeyboardEvent).repeat) this.select(item);
  }

  /** A touch that ends on a tab is no swipe of the page. */
  protected touchend(event: Event): void {
    event.stopPropagation();
    this.errors.log('ToolbarExtensionComponent.touchend');
  }

  protected clickExtra(item: { id: number }): void {
    this.frames.toolbarClick('toolbar-extension-item-ex', item);
  }

  /** The bar of an open room leads back to the floors. */
  protected click(): void {
    this.errors.log('ToolbarExtensionComponent.click');
    this.frames.setCurrent('rooms', 'rooms', this.ui.servers.defaultTitle ?? '', true, () => {
      this.ui.activeRoom = null;
    });
    // A room that has only just come stays.
    if (this.frames.subFrameCurrent !== 'rooms') return;
    this.ui.setHeaderMenu(this.ui.serverList);
    this.ui.setContentScrollY(true);
    this.ui.scroll();
  }

  private showTab(id: string): void {
    const strip = this.strip?.nativeElement;
    const tab = document.getElementById(id);
    if (!strip || !tab) return;
    const [outer, inner] = [strip.getBoundingClientRect(), tab.getBoundingClientRect()];
    strip.scrollLeft += Math.max(0, inner.right + PEEK - outer.right);
    strip.scrollLeft -= Math.max(0, outer.left + PEEK - inner.left);
  }
}
