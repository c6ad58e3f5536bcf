import { Injectable } from '@angular/core';
import { Subject } from 'rxjs';
import type { SwipeDirection } from '../helpers/gestures';
import type { Room, RoomDevice } from '../records/home';
import type { ContextMenuItem } from './ui-interaction.service';
import type { MenuItem } from './menu-item';

/** A footer button was chosen: first told with the view that is open, then with the one that comes. */
export interface FooterChange {
  current?: unknown;
  next?: unknown;
  id?: number;
  ident?: string;
}

export interface CameraChange {
  ident: string;
  current?: boolean;
  next?: boolean;
}

/** Where the content scrolls to; to the top without a `y`. */
export interface ScrollTarget {
  x?: number;
  y?: number;
}

export interface IntercomState {
  enabled?: boolean;
  active?: boolean;
}

/**
 * How screens, shell and services tell each other what happened. No stream keeps its last value: who subscribes
 * later reads the state for himself first.
 */
@Injectable({ providedIn: 'root' })
export class UiEventsService {
  /** The pressed button of a page's own footer. */
  readonly footerSubject = new Subject<unknown>();
  readonly backSubject = new Subject<null>();
  readonly footerChangeSubject = new Subject<FooterChange>();
  readonly selectRoomSubject = new Subject<Room>();
  readonly selectDeviceSubject = new Subject<RoomDevice>();
  readonly findSubject = new Subject<string>();
  readonly themeSubject = new Subject<null>();
  readonly contextMenuSubject = new Subject<ContextMenuItem>();
  /** Hubs, dashboards and media devices share it: check that the item is yours. */
  readonly headerMenuSubject = new Subject<unknown>();
  readonly footerSubMenuSubject = new Subject<boolean>();
  readonly cameraChangeSubject = new Subject<CameraChange>();
  readonly customSettingsUpdateSubject = new Subject<object>();
  readonly addSubject = new Subject<null>();
  readonly saveSubject = new Subject<null>();
  readonly reloadSubject = new Subject<unknown>();
  readonly roomsSubject = new Subject<{ source: string } | null>();
  readonly deviceReadySubject = new Subject<null>();
  readonly visibilityChangeSubject = new Subject<Event>();
  readonly scrollSubject = new Subject<ScrollTarget | null>();
  readonly changeModeSubject = new Subject<boolean>();
  readonly scrollBottomSubject = new Subject<null>();
  readonly swipeSubject = new Subject<SwipeDirection>();
  readonly deviceSubject = new Subject<unknown>();
  readonly devModeSubject = new Subject<boolean>();
  readonly intercomSubject = new Subject<IntercomState>();
  readonly changeServerSubject = new Subject<unknown>();
  readonly openDeviceSubject = new Subject<MenuItem>();
}
