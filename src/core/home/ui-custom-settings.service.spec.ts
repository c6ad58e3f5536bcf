/*
 * Tests how the list of custom pages is restored and reloaded, against a fake socket, backend and
 * storage but with the real capabilities and events services. The cases cover the open page, the
 * version limit, a change of hubs during a request, and stored pages giving way to the hub's
 * answer.
 */
import type { BackendService } from '../cloud/backend.service';
import type { SocketService } from '../link/socket.service';
import type { CustomSetting } from '../records/hub';
import type { StorageService } from '../store/storage.service';
import { UiCapabilitiesService } from '../ui/ui-capabilities.service';
import { UiEventsService } from '../ui/ui-events.service';
import { UiCustomSettingsService } from './ui-custom-settings.service';

const stored = [{ ident: 'shopping' }];

/**
 * Builds the service for a hub of the given version whose reply has one page per ident. The open
 * page is always 'plants', so a test decides by its idents whether the reply still contains it.
 */
function create(version: string, ...idents: string[]) {
  const backend = { serverVersion: null, getServerId: () => 'hub' } as unknown as BackendService;
  const settings = idents.map((ident) => ({ ident, fields: [{ id: `${ident}-new` }] }) as CustomSetting);
  const socket = {
    getVersion: vi.fn(async () => ({ version })),
    getCustomSettings: vi.fn(async () => ({ settings })),
  };
  const events = new UiEventsService();
  const published = vi.fn();
  events.customSettingsUpdateSubject.subscribe(published);
  const ui = new UiCustomSettingsService(
    socket as unknown as SocketService,
    backend,
    new UiCapabilitiesService(backend),
    events,
    { getServerObject: async () => stored, setServerObj: async () => undefined } as unknown as StorageService,
  );
  const open = { ident: 'plants', fields: [{ id: 'old' }] } as CustomSetting;
  ui.customSetting = open;
  return { ui, socket, backend, published, open, settings };
}

it('gives the open page its new fields and keeps its record', async () => {
  const { ui, published, open, settings } = create('1.1.193', 'cars', 'plants');
  const loaded = vi.fn();
  await ui.getCustomSettings(loaded);
  expect(ui.customSettings).toBe(settings);
  expect(ui.customSetting).toBe(open);
  expect(open.fields).toEqual([{ id: 'plants-new' }]);
  expect([published.mock.calls.length, loaded.mock.calls.length]).toEqual([1, 1]);
});

it('leaves the open page alone when the hub no longer has it', async () => {
  // The list is replaced here too, but without a matching page the service stops before it changes
  // fields or publishes.
  const { ui, published, open } = create('1.1.264', 'cars');
  await ui.getCustomSettings();
  expect(open.fields).toEqual([{ id: 'old' }]);
  expect(published).not.toHaveBeenCalled();
});

it('asks no hub that is too old, and takes nothing from a hub that was left', async () => {
  // One below the limit of 1.1.193.
  const old = create('1.1.192', 'cars');
  await old.ui.getCustomSettings();
  expect(old.socket.getCustomSettings).not.toHaveBeenCalled();

  const left = create('1.1.264', 'cars');
  // The hub changes while its version is awaited, so even that version must not be stored.
  left.socket.getVersion.mockImplementation(async () => {
    left.backend.getServerId = () => 'another';
    return { version: '1.1.264' };
  });
  await left.ui.getCustomSettings();
  expect([left.backend.serverVersion, left.ui.customSettings]).toEqual([null, []]);
});

it('has the pages of the last time until the hub has told its own', async () => {
  const { ui, settings } = create('1.1.264', 'cars');
  const loaded = vi.fn();
  await ui.restore(loaded);
  expect(ui.customSettings).toEqual(stored);
  await ui.getCustomSettings();
  // The list is already filled, so this second restore changes nothing and does not call back.
  await ui.restore(loaded);
  expect(ui.customSettings).toBe(settings);
  expect(loaded).toHaveBeenCalledTimes(1);
});
