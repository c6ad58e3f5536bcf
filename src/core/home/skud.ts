/*
 * Shows on the camera items of the open dashboard the licence plates that access-control devices
 * report, colours them by permission and may beep for a vehicle without it. updateSkud is made to
 * be called repeatedly: with an empty state.skudDevices it starts an asynchronous search for the
 * devices and their cameras, which ends by calling it again. With a filled list it goes straight
 * on to showPlate. The time of the last beep stays with the caller, behind the context.
 */
import { dateText } from '../helpers/dates';
import type { DashboardDefinition, DashboardItem, SkudDeviceEntry } from '../records/dashboards';
import type { Room, RoomDevice } from '../records/home';

/** What the dashboard page lends to the access control. */
export interface SkudUpdateContext {
  selectedDashboard?: DashboardDefinition | null;
  selectedDashboardIdent?: string | null;
  rooms: Room[];
  findDevice: (ident: string) => RoomDevice | null;
  getDevicesEx: () => Promise<unknown>;
  getFuncModelValue: (device: RoomDevice, path: string) => unknown;
  errorLog: (...values: unknown[]) => void;
  getLastBeep: () => number;
  setLastBeep: (time: number) => void;
  playBeep: () => void;
}

interface CatalogueDevice {
  ident: string;
  name?: string;
  params?: Record<string, unknown>;
}

const CAMERAS = [1, 2, 3, 4] as const;
const NO_CAMERAS = {
  external_camera_1: null,
  external_camera_2: null,
  external_camera_3: null,
  external_camera_4: null,
};
const BEEP_PAUSE = 5000;
const FAST_SNAPSHOTS = 1000;
const SLOW_SNAPSHOTS = 5000;

export function updateSkud(state: { skudDevices: SkudDeviceEntry[] }, context: SkudUpdateContext): void {
  const items = context.selectedDashboard?.items;
  if (!items) return;
  // Emptying the list therefore starts a new search. A dashboard without a skud item searches at
  // each call, but does not load the catalogue.
  if (state.skudDevices.length === 0) void findSkudDevices(state, context, items);
  for (const entry of state.skudDevices) {
    for (const camera of CAMERAS) {
      const found = entry[`external_camera_${camera}`];
      const item = found && items.find(({ ident }) => ident.includes(found.ident));
      if (item) showPlate(item, entry.device, camera, found.name ?? found.ident, context);
    }
  }
}

async function findSkudDevices(
  state: { skudDevices: SkudDeviceEntry[] },
  context: SkudUpdateContext,
  items: DashboardItem[],
): Promise<void> {
  const idents = items.filter(({ type }) => type === 'skud').map(({ ident }) => ident[0]);
  const entries = idents.flatMap((ident) =>
    context.rooms
      .flatMap(({ devices }) => devices.find((tile) => tile.ident === ident) ?? [])
      .map((device): SkudDeviceEntry => ({ device, ident, ...NO_CAMERAS })),
  );
  // Stored before the wait, so that calls made meanwhile find a filled list and do not load the
  // catalogue again. A failed load leaves these entries without cameras.
  state.skudDevices = entries;
  if (entries.length) {
    try {
      findCameras(entries, await context.getDevicesEx());
    } catch (error) {
      console.error(error);
      return;
    }
    // The list was replaced during the wait, so this result is out of date.
    if (state.skudDevices !== entries) return;
  }
  // A camera, or what reads its plates, may be gone.
  for (const item of items) item.licensePlate = undefined;
  if (entries.length) updateSkud(state, context);
}

function findCameras(entries: SkudDeviceEntry[], catalogue: unknown): void {
  const { devices } = catalogue as { devices: CatalogueDevice[] };
  for (const entry of entries) {
    const device = devices.find(({ ident }) => ident === entry.ident);
    if (!device) console.error('The access-control device is not in the hub’s list');
    for (const camera of CAMERAS) {
      const key = `external_camera_${camera}` as const;
      entry[key] = devices.find(({ ident }) => ident === device?.params?.[key]) ?? null;
    }
  }
}

function showPlate(
  item: DashboardItem,
  device: RoomDevice,
  camera: (typeof CAMERAS)[number],
  name: string,
  context: SkudUpdateContext,
): void {
  const status = (key: string) => context.getFuncModelValue(device, `device.:ident.status.${key}`);
  // Camera 1 reads info_5 and power_5, camera 4 info_8 and power_8. Cameras 1 and 2 share input_1,
  // 3 and 4 share input_2.
  const place = 4 + camera;
  const plate = status(`info_${place}`);
  const plateTime = Number(status(`info_${place}_last_change`) ?? 0);
  const present = status(`power_${place}`);
  // Presence is reported in seconds, the plate's time in milliseconds; without the factor the
  // comparison below would be meaningless.
  const presentTime = Number(status(`power_${place}_last_change`) ?? 0) * 1000;
  const allowed = status(camera <= 2 ? 'input_1' : 'input_2');

  item.licensePlate = plate;
  if (plateTime && presentTime && present) {
    // The plate belongs to the vehicle before this one.
    if (presentTime > plateTime) item.licensePlate = '?????????';
    const times = [plateTime, presentTime].map((time) => dateText(new Date(time), 'HH:mm:ss'));
    context.errorLog(name, item.licensePlate, allowed, ...times);
    if (item.beepsound && !allowed && Date.now() - context.getLastBeep() > BEEP_PAUSE) {
      context.setLastBeep(Date.now());
      context.playBeep();
    }
  }
  item.licensePlateColor = present
    ? `var(--event-${allowed ? 'allowed' : 'critical'}-color)`
    : 'var(--primary-shaded-color)';

  if (present) {
    item.previewInterval = FAST_SNAPSHOTS;
    // Each update with a vehicle present restarts the timer, so the fast snapshots last until five
    // seconds after the latest one.
    clearTimeout(item.previewIntervalHandle);
    item.previewIntervalHandle = setTimeout(() => (item.previewInterval = SLOW_SNAPSHOTS), SLOW_SNAPSHOTS);
  } else {
    item.previewInterval ||= SLOW_SNAPSHOTS;
  }
}
