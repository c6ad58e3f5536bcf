/*
 * Drives the real pop-up component against a hand-made UI object, with the player and the menu
 * replaced by empty stubs. `start` builds one pop-up for a test and hands back the stub's subjects
 * and fields, so that a test can change the world around an opening. The tests then compare
 * `active` with what stands in the open dialog, since the two must agree after a refusal, a close
 * or a late reply.
 */
import { Component, Input } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { UiService } from '../../core/ui/ui.service';
import { ContextMenuComponent } from '../../ui-kit/context-menu/context-menu.component';
import { CameraComponent } from '../camera/camera.component';
import { CameraPopupComponent } from './camera-popup.component';

@Component({ selector: 'app-camera', template: '' })
class PlayerStub {
  @Input() device: unknown;
  @Input() play: unknown;
  @Input() config: unknown;
  @Input() startPlay: unknown;
  @Input() muted: unknown;
  @Input() dashboard: unknown;
}

@Component({ selector: 'app-context-menu', template: '' })
class MenuStub {}

const device = { ident: 'gate', device_id: 7, title: 'Gate', functions: [{ view: 'camera' }] };

function start() {
  const changeServer = new Subject<unknown>();
  const rooms = new Subject<null>();
  // Subscribed to but never emitting: each call gives a new subject that nobody keeps.
  const silent = () => new Subject<unknown>();
  const socket = {
    connected: true,
    authenticatedUserId: 1 as number | null,
    serverId: 'H',
    authSub: silent,
    getZoneDevices: vi.fn((_: string) => Promise.resolve([{ devices: [device] }] as unknown[])),
  };
  const ui = {
    socket,
    names: {},
    rooms: [] as object[],
    roomsSub: () => rooms,
    fullScreen: false,
    view: {},
    uiInteraction: {},
    changeServerSub: () => changeServer,
    visibilityChangeSub: silent,
    contextMenuSub: silent,
    showContextMenu: () => {},
    checkUserRoleFunction: vi.fn(() => true),
  };
  TestBed.configureTestingModule({ providers: [{ provide: UiService, useValue: ui }] });
  TestBed.overrideComponent(CameraPopupComponent, {
    remove: { imports: [CameraComponent, ContextMenuComponent] },
    add: { imports: [PlayerStub, MenuStub] },
  });
  const fixture = TestBed.createComponent(CameraPopupComponent);
  // The first pass fills the view queries and runs `ngAfterViewInit`; without it there is no
  // dialog to open and no subscription to `rooms`.
  fixture.detectChanges();
  const popup = fixture.componentInstance;
  // Looks inside `dialog[open]`, so a player left in a closed dialog counts as none.
  const player = () => (fixture.nativeElement as HTMLElement).querySelector('dialog[open] app-camera');
  return { popup, player, socket, ui, rooms, changeServer };
}

// The first three break the form of a request: a space, 201 characters where 200 are the limit, a
// fraction as id. The last two are well formed, but the hub's reply holds just `gate` with id 7.
test.each([
  [{ ident: 'a b' }, 'Некорректный запрос камеры'],
  [{ ident: 'x'.repeat(201) }, 'Некорректный запрос камеры'],
  [{ ident: 'gate', deviceId: 1.5 }, 'Некорректный запрос камеры'],
  [{ ident: 'gate', deviceId: 8 }, 'Камера недоступна'],
  [{ ident: 'other' }, 'Камера недоступна'],
])('%j is refused', async (target, message) => {
  const { popup, player } = start();
  await expect(popup.open(target, { owner: {} })).rejects.toThrow(message);
  expect([popup.active, player()]).toEqual([false, null]);
});

test('opens for whoever asks, and closes for nobody else', async () => {
  const { popup, player, ui } = start();
  const owner = {};
  ui.fullScreen = true;
  await popup.open({ ident: 'gate', deviceId: 7 }, { owner });
  expect(player()).not.toBeNull();
  // Owners are compared by identity: another empty object is a stranger.
  expect([popup.close({}), popup.active]).toEqual([false, true]);
  ui.fullScreen = false;
  // Full screen comes back as it was at opening, because neither view nor dashboard has changed
  // since.
  expect([popup.close(owner), popup.active, player(), ui.fullScreen]).toEqual([true, false, null, true]);
  ui.checkUserRoleFunction.mockReturnValue(false);
  await expect(popup.open({ ident: 'gate' }, { owner })).rejects.toThrow('Нет доступа к просмотру камер');
});

test('one that somebody deletes closes; one that stands in no room stays', async () => {
  const { popup, ui, rooms } = start();
  const isOpen: boolean[] = [];
  // In the first round the camera is in a room at opening, so its absence afterwards means it was
  // deleted. In the second it was in none, so the same event says nothing about it.
  for (const devices of [[device], []]) {
    ui.rooms = [{ devices }];
    await popup.open({ ident: 'gate' }, { owner: {} });
    ui.rooms = [];
    rooms.next(null);
    isOpen.push(popup.active);
  }
  expect(isOpen).toEqual([false, true]);
});

test.each([
  ['the hub', ({ socket }: ReturnType<typeof start>) => (socket.serverId = 'other')],
  ['the user', ({ socket }: ReturnType<typeof start>) => (socket.authenticatedUserId = 2)],
  ['somebody closes it', ({ changeServer }: ReturnType<typeof start>) => changeServer.next(null)],
])('a reply that comes after a change (%s) opens nothing', async (_, change) => {
  const context = start();
  // `open` runs up to its wait for the hub before it returns, so it has already noted hub `H` and
  // user 1 when the change comes.
  const opening = context.popup.open({ ident: 'gate' }, { owner: {} });
  change(context);
  await expect(opening).rejects.toThrow('Контекст камеры изменился');
  expect([context.popup.active, context.player()]).toEqual([false, null]);
});
