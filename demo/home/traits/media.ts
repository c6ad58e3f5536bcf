/*
 * Models the media devices: a set-top box, a projector and a smart speaker. The box and the
 * speaker share the library in `TITLES` and keep the number of the current title in `track`, with
 * its description in `now`; the two change together. The box stores its position as a plain field
 * that `drift` moves on, while the speaker stores a position with the time it was true and works
 * out the rest when needed. The speaker also keeps its alarms and sound settings outside the
 * status, and tells them only in the result of `snapshot`.
 */
import type { DeviceFunction } from '../../../src/core/records/home';
import { HubError } from '../../contract';
import { model, SELF, type Command, type Status, type Trait } from '../device';
import { cover } from '../pictures';
import { text } from '../text';
import { anything, between, flag, nothing, oneOf } from '../values';
import { choice, range, reading, toggleRow } from './basics';

/**
 * The mute, up and down buttons of `player` work on this same `volume` field, so the slider and
 * the buttons stay in step.
 */
export const volume = (value: number) =>
  range('volume', value, {
    title: text('Громкость', 'Volume'),
    min: 0,
    max: 100,
    capability: 'media_volume',
  });

/**
 * Lays the fields over copies of the rows, so the given trait stays as it was. A trait without
 * rows comes back without them.
 */
const withFields = (trait: Trait, fields: Partial<DeviceFunction>): Trait => ({
  ...trait,
  functions: trait.functions?.map((func) => ({ ...func, ...fields })),
});

/** Seconds; every title of the little library is as long, since the tree holds the length of the timeline. */
const LENGTH = 240;

const TITLES = [
  { title: 'Gymnopédie No. 1', artist: 'Erik Satie', hue: 205 },
  { title: 'Clair de lune', artist: 'Claude Debussy', hue: 265 },
  {
    title: text('Октябрь. Осенняя песнь', 'October: Autumn Song'),
    artist: text('Чайковский', 'Tchaikovsky'),
    hue: 28,
  },
  { title: 'Morgenstimmung', artist: 'Edvard Grieg', hue: 150 },
  // Of a stream nobody knows more.
  { title: text('Шум дождя', 'Sound of rain') },
];

/**
 * The index must lie within the library; callers wrap it round first. A title without a hue is
 * given neither artist nor cover.
 */
const playing = (index: number): Status => {
  const { title, artist, hue } = TITLES[index];
  return hue === undefined ? { title } : { title, artist, cover: cover(hue) };
};

function step(by: number): Command {
  return {
    check: nothing,
    run: (_, status) => {
      // Adding the length before the remainder keeps the index from going below zero: one back
      // from the first of five titles is (0 - 1 + 5) % 5 = 4, the last one.
      const index = (Number(status['track']) + by + TITLES.length) % TITLES.length;
      return { track: index, now: playing(index), position: 0 };
    },
  };
}

/** One button for both: what it does follows what plays. */
const PLAY = {
  command_active: 'play',
  command_inactive: 'pause',
  model: model('playing'),
  icon_active: 'pause',
  icon_inactive: 'play',
  round: true,
  height: '56px',
};

const panel = (buttons: object[]): DeviceFunction => ({
  type: 'transport',
  view: 'buttons_panel',
  title: text('Воспроизведение', 'Playback'),
  container: [{ containerWidth: '100%', width: '64px', padding: '0', combine: false, buttons }],
  'justify-content': 'center',
  data: { command: ':command', ident: SELF },
});

/**
 * Makes a command for a button, which sends no value. The new fields may depend on the status at
 * the moment of pressing, as muting and the volume steps need.
 */
const press = (fields: (status: Status) => Status): Command => ({
  check: nothing,
  run: (_, status) => fields(status),
});

/** A set-top box: what plays, its apps, the remote control and the volume. */
export function player(on: boolean): Trait[] {
  // The names in `command` must match keys of the commands below, since the panel sends them as
  // they are. `PLAY` has two names instead and sends 'play' or 'pause'.
  const buttons = [
    { command: 'menu', title: text('Меню', 'Menu'), height: '48px' },
    { command: 'previous', icon: 'previous', height: '48px' },
    PLAY,
    { command: 'next', icon: 'next', height: '48px' },
    { command: 'home', title: 'TV', height: '48px' },
    { command: 'volume_down', icon: 'minus', height: '48px' },
    { command: 'volume_mute', icon: 'volume_mute', height: '48px' },
    { command: 'volume_up', icon: 'plus', height: '48px' },
  ];
  const functions: DeviceFunction[] = [
    // The player's own screen has its power button elsewhere; dashboards show this one.
    { ...toggleRow('power', text('Питание', 'Power'), 'power'), hidden: true },
    {
      type: 'title',
      view: 'title',
      title: text('Сейчас играет', 'Now playing'),
      model: model('now'),
      position: 0,
      options: {
        model: model('power'),
        command_active: 'turn_on',
        command_inactive: 'turn_off',
        icon: 'power',
        round: true,
        data: { command: ':command', ident: ':ident' },
      },
    },
    {
      type: 'touch',
      view: 'touch_panel',
      title: text('Пульт', 'Remote'),
      timer: 300,
      commands: ['up', 'right', 'down', 'left', 'select'],
      data: { command: ':commands', ident: SELF },
    },
    panel(buttons),
  ];
  // The parts work on one status: the buttons in the first change `volume`, which the volume trait
  // brings in, and a new title sets `position`, which belongs to the timeline.
  return [
    {
      status: { power: on, playing: on, track: 0, now: playing(0) },
      tile: {
        multimedia: true,
        player_view: 'apple-tv',
        model: model('power'),
        valueOn: true,
        valueOff: false,
        data: { command: 'power', ident: ':ident', value: ':value' },
      },
      functions,
      commands: {
        power: { check: flag, run: (value) => ({ power: value, playing: value }) },
        turn_on: press(() => ({ power: true })),
        turn_off: press(() => ({ power: false, playing: false })),
        play: press(() => ({ power: true, playing: true })),
        pause: press(() => ({ playing: false })),
        next: step(1),
        previous: step(-1),
        volume_mute: press((status) =>
          status['volume']
            ? { volume: 0, volume_before: status['volume'] }
            : { volume: status['volume_before'] ?? 24 },
        ),
        volume_up: press((status) => ({ volume: Math.min(100, Number(status['volume']) + 4) })),
        volume_down: press((status) => ({ volume: Math.max(0, Number(status['volume']) - 4) })),
        ...Object.fromEntries(
          ['up', 'right', 'down', 'left', 'select', 'menu', 'home'].map((key) => [
            key,
            press(() => ({ last_key: key })),
          ]),
        ),
      },
    },
    choice(
      'app',
      'music',
      text('Приложение', 'Application'),
      [
        { value: 'music', title: text('Музыка', 'Music') },
        { value: 'films', title: text('Фильмы', 'Films') },
        { value: 'photos', title: text('Фото', 'Photos') },
        { value: 'radio', title: text('Радио', 'Radio') },
      ],
      { view: 'select' },
    ),
    {
      ...range('position', 35, { title: '', infoType: 'seconds', min: 0, max: LENGTH }),
      // Clients count the seconds themselves: telling them now and then keeps both in step.
      drift: (status, { now }) => {
        if (!status['playing']) return {};
        // Without a stored time the clock starts now: the difference is 0, and the next line only
        // notes `position_at`.
        const since = Number(status['position_at'] ?? now);
        if (now - since < 10_000) return status['position_at'] ? {} : { position_at: now };
        // After 10.4 seconds a position of 35 becomes 45. The time is stored along with it, so the
        // next count starts from here.
        const position = Number(status['position']) + Math.round((now - since) / 1000);
        if (position < LENGTH) return { position, position_at: now };
        // Reached when the title is over: the next one starts at 0, and after the last comes the
        // first again.
        const track = (Number(status['track']) + 1) % TITLES.length;
        return { track, now: playing(track), position: 0, position_at: now };
      },
    },
    // A remote control has keys for it; dashboards show the whole range.
    withFields(volume(24), { active_headers: ['dashboard'] }),
    reading('active', on, text('Воспроизведение', 'Playing'), 'boolean', {
      // `active` has no command of its own; it repeats `playing`, whatever changed that.
      settle: (status) => status['playing'],
    }),
  ];
}

/** A projector that only hears: a surface for the finger, and buttons in groups. */
export function projector(): Trait {
  // The same list fills the touch surface and the table of commands, so each gesture it offers has
  // a command that takes it.
  const pointing = ['up', 'right', 'down', 'left', 'select'];
  // Each name is both the command and the value that `source` gets; the buttons of the first group
  // use the same three.
  const sources = ['hdmi', 'usb', 'air'];
  return {
    status: { source: 'hdmi', frozen: false },
    functions: [
      {
        type: 'pointer',
        view: 'touch_panel',
        title: text('Меню проектора', 'Projector menu'),
        timer: 400,
        commands: pointing,
        data: { command: ':commands', ident: SELF },
      },
      {
        type: 'sources',
        view: 'buttons_panel',
        title: text('Источник', 'Source'),
        'justify-content': 'space-between',
        container: [
          {
            containerWidth: '48%',
            width: '100%',
            combine: true,
            buttons: [
              { title: 'HDMI', command: 'hdmi', height: '48px' },
              { title: 'USB', command: 'usb', height: '48px' },
              { title: text('По воздуху', 'Wireless'), command: 'air', height: '48px' },
            ],
          },
          {
            containerWidth: '48%',
            width: '100%',
            buttons: [
              {
                title: text('Стоп-кадр', 'Freeze'),
                model: model('frozen'),
                icon_active: 'play',
                icon_inactive: 'pause',
                command_active: 'freeze',
                command_inactive: 'unfreeze',
                height: '72px',
              },
              {
                title: text('Чистый экран', 'Blank'),
                command: 'blank',
                model: model('power'),
                height: '72px',
              },
            ],
          },
        ],
        data: { command: ':command', ident: SELF },
      },
    ],
    commands: {
      ...Object.fromEntries(pointing.map((key) => [key, press(() => ({ last_key: key }))])),
      ...Object.fromEntries(sources.map((source) => [source, press(() => ({ source }))])),
      freeze: press(() => ({ frozen: true })),
      unfreeze: press(() => ({ frozen: false })),
      blank: press(() => ({ last_key: 'blank' })),
    },
  };
}

/**
 * `position` is the second reached at `updatedAt`, not the one reached by now. While `playing` is
 * true, the time since then has to be added.
 */
interface Playback {
  playing: boolean;
  position: number;
  updatedAt: number;
}

interface Alarm {
  id: string;
  time: string;
  date?: string;
  days: string[];
  enabled: boolean;
}

/**
 * Offered in the snapshot and used as the check of `equalizer`, so what is shown can also be
 * chosen.
 */
const PRESETS = ['off', 'morebass', 'voice', 'jazz', 'classic', 'movie'];

/** A smart speaker with a voice assistant: its commands give results. Without an account it only plays. */
export function station(account = true): Trait {
  // One object for the life of the speaker: `equalizer` writes the preset into it, and the next
  // snapshot shows it.
  const sound = account
    ? { preset: 'jazz', presets: PRESETS }
    : { preset: '', error: 'cloud_not_configured' };
  // Changed in place by the three alarm commands. Each call of `station` makes its own list, so
  // two speakers do not share alarms.
  const alarms: Alarm[] = [
    {
      id: 'a1',
      time: '07:00',
      days: ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday'],
      enabled: true,
    },
    { id: 'a2', time: '09:30', days: ['Saturday'], enabled: false },
  ];
  // The alarm commands get their value as JSON text. Text that cannot be parsed throws here,
  // before the list is touched.
  const parsed = (value: unknown) => JSON.parse(String(value)) as Partial<Alarm> & { id: string };
  const alarm = (id: string) => {
    const index = alarms.findIndex((item) => item.id === id);
    // Has to stop here: with -1, `splice` would delete the last alarm instead of none.
    if (index < 0) throw new HubError('alarm_missing', 'alarm_missing');
    return index;
  };
  /** From where the music is by now. */
  const playback = (status: Status, fields: Status): Status => {
    // A copy, because the next line changes the position and the record in the status must stay as
    // it is.
    const now = { ...(status['playback'] as Playback) };
    // At 230 seconds, noted 20 seconds ago, the music is at 250 % 240 = 10. A paused title keeps
    // its position.
    if (now.playing) now.position = (now.position + (Date.now() - now.updatedAt) / 1000) % LENGTH;
    // The given fields come last: a seek or a new title puts its own position in place of the
    // computed one. The position and its time are renewed together; with an old time the same
    // seconds would count twice.
    const next = { ...now, updatedAt: Date.now(), ...fields };
    // `playing` is repeated outside the record because the play button takes its state from that
    // field.
    return { playback: next, playing: next.playing };
  };
  const turn = (by: number): Command => ({
    check: nothing,
    run: (_, status) => {
      // Wraps round at both ends as in `step`, but the position is reset inside `playback`, where
      // the speaker keeps it.
      const track = (Number(status['track']) + by + TITLES.length) % TITLES.length;
      return { track, now: playing(track), ...playback(status, { position: 0 }) };
    },
  });
  return {
    status: {
      track: 0,
      now: playing(0),
      playing: true,
      playback: {
        playing: true,
        position: 41,
        duration: LENGTH,
        updatedAt: Date.now(),
        disconnected: false,
        shuffle: false,
        repeat: 'None',
      },
    },
    tile: { multimedia: true, player_view: 'media' },
    functions: [
      { type: 'title', view: 'title', title: text('Сейчас играет', 'Now playing'), model: model('now') },
      panel([{ command: 'previous', icon: 'previous' }, PLAY, { command: 'next', icon: 'next' }]),
      { type: 'station', view: 'station_controls', model: model('playback') },
    ],
    commands: {
      play: press((status) => playback(status, { playing: true })),
      pause: press((status) => playback(status, { playing: false })),
      next: turn(1),
      previous: turn(-1),
      snapshot: {
        check: anything,
        run: () => ({}),
        // Without an account both parts carry an error in place of their content, while the
        // command itself still succeeds.
        result: () => ({ sound, alarms: account ? { items: alarms } : { error: 'cloud_not_configured' } }),
      },
      voice: { check: anything, run: (_, status) => playback(status, { playing: true, position: 0 }) },
      tts: { check: anything, run: () => ({}) },
      seek: { check: between(0, LENGTH), run: (position, status) => playback(status, { position }) },
      shuffle: { check: flag, run: (shuffle, status) => playback(status, { shuffle }) },
      repeat: {
        check: oneOf('None', 'All', 'One'),
        // Only the mode changes, yet the position is brought up to now as well, as with each call
        // of `playback`.
        run: (repeat, status) => playback(status, { repeat }),
      },
      equalizer: {
        check: oneOf(...PRESETS),
        run: (preset) => {
          // The preset is no status field, so `run` reports no change.
          sound.preset = String(preset);
          return {};
        },
      },
      alarm_create: {
        check: anything,
        run: (value) => {
          // The order of the spread decides: days and time are defaults that the message may
          // replace, while the id and `enabled` come after it and win. A new alarm is therefore
          // always on and has an id made from the clock.
          alarms.push({ days: [], time: '07:00', ...parsed(value), id: `a${Date.now()}`, enabled: true });
          return {};
        },
      },
      alarm_toggle: {
        check: anything,
        run: (value) => {
          const { id, enabled } = parsed(value);
          // A message without `enabled` switches the alarm off, since undefined becomes false. An
          // unknown id throws before anything is set.
          alarms[alarm(id)].enabled = Boolean(enabled);
          return {};
        },
      },
      alarm_delete: {
        check: anything,
        run: (value) => {
          // The index is looked up at the moment of deleting, as earlier deletions move the alarms
          // behind them.
          alarms.splice(alarm(parsed(value).id), 1);
          return {};
        },
      },
    },
    // The next title after the last second.
    drift: (status) => {
      const { playing: on, position, updatedAt } = status['playback'] as Playback;
      // Compares the plain sum, because `playback` wraps at the end and would hide that the title
      // is over. The first title starts at 41, so it ends after 199 seconds.
      if (!on || position + (Date.now() - updatedAt) / 1000 < LENGTH) return {};
      const track = (Number(status['track']) + 1) % TITLES.length;
      return { track, now: playing(track), ...playback(status, { position: 0 }) };
    },
  };
}
