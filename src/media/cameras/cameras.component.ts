import { LiveAnnouncer } from '@angular/cdk/a11y';
import { Component, type ElementRef, inject, ViewChild } from '@angular/core';
import type { CameraOrderEntry } from '../../core/records/home';
import { BaseComponent } from '../../ui-kit/base/base.component';
import { DragNDrop } from '../../ui-kit/drag-n-drop/drag-n-drop';
import { TileDrag } from '../../ui-kit/drag-n-drop/tile-drag';
import { FrameComponent } from '../../ui-kit/frame/frame.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { ScreenPulseDirective } from '../../ui-kit/screen-reveal/screen-pulse.directive';
import { CameraComponent } from '../camera/camera.component';
import {
  collectCameras,
  inHubOrder,
  inStoredOrder,
  orderToStore,
  placeCameras,
  type CameraEntry,
} from './cameras.model';

/** All cameras at a glance, in the order that people gave them on this device. */
@Component({
  selector: 'app-cameras',
  imports: [CameraComponent, FrameComponent, ScreenPulseDirective, SvgIconComponent],
  templateUrl: './cameras.component.html',
  styleUrl: './cameras.component.css',
})
export class CamerasComponent extends BaseComponent {
  @ViewChild('container') private container?: ElementRef<HTMLElement>;

  protected cameras: CameraEntry[] = [];
  /** As last read: the rooms come anew often, and no camera is to change places meanwhile. */
  private stored?: CameraOrderEntry[];
  private readonly dragNDrop = new DragNDrop<CameraEntry>();
  private readonly tiles = new TileDrag<CameraEntry>(
    { zone: this.zone, announcer: inject(LiveAnnouncer), grid: () => this.grid },
    this.dragNDrop,
  );

  override onInit(): void {
    void this.update();
    this.listen(this.ui.roomsSub(), () => void this.update());
    this.listen(this.frames.toolbarSub(), (command) => {
      if (command === 'edit') this.startEdit();
      if (command === 'cancel') this.finishEdit();
    });
  }

  protected get isCurrent(): boolean {
    return this.frames.frameCurrent === 'cameras' && this.frames.subFrameCurrent === 'cameras';
  }

  /** Only the handle moves a camera: the picture below it takes swipes of its own. */
  protected press(event: MouseEvent | TouchEvent, camera: CameraEntry): void {
    const isOnHandle = (event.target as Element).closest('.handle');
    if (this.ui.editMode && isOnHandle) this.tiles.press(event, camera, () => this.drop());
  }

  protected pressKey(event: KeyboardEvent, camera: CameraEntry): void {
    if (this.ui.editMode) void this.tiles.pressKey(event, camera, () => this.drop());
  }

  private get grid(): HTMLElement | null {
    return this.container?.nativeElement ?? null;
  }

  private async update(): Promise<void> {
    const hub = this.ui.servers.defaultId;
    const cameras = collectCameras(this.ui.rooms, this.cameras);
    const inOrder = inHubOrder(cameras, (range) => this.ui.checkServerVersion(range));
    this.cameras = inStoredOrder(inOrder, this.stored);
    const stored = await this.storage.getObject<CameraOrderEntry[]>(`${hub}-cams`).catch(() => undefined);
    // Another hub's cameras may be on show by now, or this one's in a newer order.
    if (hub !== this.ui.servers.defaultId) return;
    this.stored = stored;
    this.cameras = inStoredOrder(this.cameras, stored);
  }

  private startEdit(): void {
    this.ui.editMode = true;
    // One turn later the grid stands as it does in edit mode.
    this.after(0, () => {
      if (this.grid) this.dragNDrop.savePositions(this.grid);
      this.frames.toolbarClick('edit-mode');
    });
  }

  private finishEdit(): void {
    this.ui.editMode = false;
    if (this.grid) this.dragNDrop.resetPositions(this.grid);
    this.frames.toolbarClick('edit-mode-cancel');
  }

  private drop(): void {
    this.cameras = placeCameras(this.cameras, this.dragNDrop.touchend());
    this.stored = orderToStore(this.cameras);
    this.ui.saveCams(this.stored);
    if (this.grid) this.dragNDrop.done(this.grid);
  }
}
