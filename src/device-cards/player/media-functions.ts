/*
 * Sorts the functions of a media device into the roles its player draws, and gives the small rules
 * for their buttons, icons and times. Hidden functions and those meant for another header are
 * dropped first, then each role picks from what is left by view, type or button commands. The
 * roles are not exclusive, and a function that fits none is left out.
 */
import { isArtworkFunction } from '../../rooms/device-kinds';
import type { DeviceFunction, RoomDevice } from '../../core/records/home';
import type { PanelButton, PanelGroup } from '../panel-button';

/** What the functions of a media device are for. The player takes one title, one cover and one station. */
export interface MediaFunctions {
  title?: DeviceFunction;
  artwork?: DeviceFunction;
  apps: DeviceFunction[];
  touchPanels: DeviceFunction[];
  timelines: DeviceFunction[];
  transportPanels: DeviceFunction[];
  volumePanels: DeviceFunction[];
  volumeSliders: DeviceFunction[];
  station?: DeviceFunction;
}

/**
 * Sliders in seconds are timelines, even if their type says volume. The pattern takes "volume" and
 * "volume_2", but not "volume_max".
 */
const isVolumeSlider = ({ view, infoType, extra_capability, type }: DeviceFunction): boolean =>
  view === 'slider' &&
  infoType !== 'seconds' &&
  (extra_capability === 'media_volume' || /^volume(_\d+)?$/.test(type));

/**
 * A panel without containers, or a container without buttons, counts as empty.
 */
const buttonsOf = (panel: DeviceFunction): PanelButton[] =>
  ((panel['container'] as PanelGroup[] | undefined) ?? []).flatMap(({ buttons }) => buttons ?? []);

/**
 * Looks at the plain command only: a button that has just the active and inactive pair counts as
 * transport.
 */
const isVolumeButton = ({ command }: PanelButton): boolean => Boolean(command?.startsWith('volume_'));

export const volumeButtons = (panel: DeviceFunction): PanelButton[] =>
  buttonsOf(panel).filter(isVolumeButton);

export const transportButtons = (panel: DeviceFunction): PanelButton[] =>
  buttonsOf(panel).filter((button) => !isVolumeButton(button));

/**
 * Only this exact pair counts, and the model is required because it names the live value that
 * tells whether the device plays.
 */
export const isPlaybackButton = ({ command_active, command_inactive, model }: PanelButton): boolean =>
  command_active === 'play' && command_inactive === 'pause' && Boolean(model);

/** The device's functions in play, by their roles. */
export function mediaFunctions(device: RoomDevice, activeHeader?: string | null): MediaFunctions {
  // A function without a list of headers is in play under every header. With a list and no active
  // header, the empty string is looked up instead.
  const functions = (device.functions ?? []).filter((func) => {
    const headers = func['active_headers'] as string[] | undefined;
    return !func.hidden && (!headers || headers.includes(activeHeader ?? ''));
  });
  const ofView = (view: string) => functions.filter((func) => func.view === view);
  // A panel that mixes both kinds of button lands in both lists, so whoever draws it has to take
  // its buttons through transportButtons and volumeButtons.
  const panels = ofView('buttons_panel');
  return {
    title: ofView('title')[0],
    artwork: functions.find(isArtworkFunction),
    apps: ofView('select'),
    touchPanels: ofView('touch_panel'),
    timelines: ofView('slider').filter(({ infoType }) => infoType === 'seconds'),
    transportPanels: panels.filter((panel) => transportButtons(panel).length),
    volumePanels: panels.filter((panel) => volumeButtons(panel).length),
    volumeSliders: functions.filter(isVolumeSlider),
    station: ofView('station_controls')[0],
  };
}

const ICONS: Record<string, string> = {
  menu: 'player-menu',
  back: 'player-menu',
  home: 'player-tv',
  previous: 'player-previous',
  prev: 'player-previous',
  next: 'player-next',
  play: 'player-play',
  pause: 'player-pause',
  volume_down: 'player-minus',
  volume_up: 'player-plus',
  volume_mute: 'player-volume',
};

/**
 * Only own keys count: a command called "constructor" would otherwise find what every object
 * inherits.
 */
export const commandIcon = (command: string): string | undefined =>
  Object.hasOwn(ICONS, command) ? ICONS[command] : undefined;

/** 3:07, and 60:00 for an hour. */
export function seconds(value: unknown): string {
  // Number.isFinite is false for strings too, so "187" gives 0:00. Fractions are cut, not rounded:
  // 725.9 becomes 725, which is 12:05.
  const whole = Number.isFinite(value) ? Math.max(0, Math.floor(value as number)) : 0;
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`;
}
