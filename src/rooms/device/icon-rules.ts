import type { Room, RoomDevice } from '../../core/records/home';

/** For so long a choice shows, whatever the hub reports meanwhile; after that only what it reports counts. */
export const CHOICE_HOLD = 3000;

/** The small icon beside the device's own: how fast a fan turns, what an air conditioner does. */
export function subIcon(device: RoomDevice): string | null {
  const last = (type: string) => device.functions?.findLast((func) => func.type === type);
  if (device.icon === 'fan') {
    const speed = last('speed')?.value;
    return speed === undefined || speed === null ? null : `speed_${speed}`;
  }
  if (device.icon !== 'ac_unit') return null;
  const mode = last('mode');
  return mode?.buttons?.find(({ value }) => value === mode.value)?.icon ?? null;
}

const SKIPPED = /^[():/.-]+/;

/** Up to three letters that tell devices of one kind apart; a device that is alone needs none. */
export function shortLabel(device: RoomDevice, room: Room | null | undefined): string {
  if (device.iconTitle) return device.iconTitle;
  const alike = (room?.devices ?? []).filter(({ icon, hide_icon }) => icon === device.icon && !hide_icon);
  if (alike.length < 2) return '';
  return device.title
    .split(' ')
    .flatMap((word) => [...word.replace(SKIPPED, '')][0] ?? word.at(-1) ?? [])
    .slice(0, 3)
    .join('')
    .toUpperCase();
}
