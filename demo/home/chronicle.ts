/*
 * Makes up the journal of a house for the year before a given moment. yearBefore walks through the
 * calendar days and gives each one its own random source, seeded from the day's number; day then
 * yields the routine of that date followed by the rare events that fall on it. Small builders
 * supply what happened, and the time is added when the event is yielded. All chance in a day comes
 * from one sequence, so adding or moving a draw changes the later times and choices of that day.
 */
import { dateText } from '../../src/core/helpers/dates';
import { KIND, type Entry } from './journal-entry';
import { seeded, type Random } from './random';
import type { Scene } from './scenes';
import { text } from './text';

/** An ordinary year in the house, told from its calendar: the same day always brings the same events. */

export type Happening = Omit<Entry, 'id'>;

/** What a person, a rule or a sensor did; the day and the minute come later. */
type Act = Omit<Happening, 'at'>;

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

/** Pictures of a camera, and the clip that it kept. The scene is part of the path: the house draws by it. */
export function recording(scene: Scene, at: number, more: Record<string, unknown> = {}): Act['payload'] {
  // Named after the moment itself, so the same moment and scene lead to the same paths again.
  const stamp = dateText(new Date(at), 'yyyy-MM-dd-HH-mm-ss');
  const images = [1, 2].map((number) => `clips/${scene}/${stamp}-${number}.jpg`);
  // The id is in whole seconds: a recording made 9000 ms later gets an id higher by 9.
  const clip = { parent: `archive/${scene}`, video: stamp, id: Math.floor(at / 1000) };
  // The extras come last and can replace any field before them.
  return { snapshot: images[0], images, ...clip, ...more };
}

const manual = (device: string, code: string, user_id: number): Act => ({
  kind: KIND.manual,
  device,
  code,
  user_id,
});

const rule = (device: string, action: string): Act => ({
  kind: KIND.automatic,
  device,
  payload: { schema: 'automation_event.v1', action },
});

const byHomeKit = (device: string, code: string, characteristic: string, state: string): Act => ({
  kind: KIND.automatic,
  device,
  code,
  state,
  payload: { source: 'homekit', characteristic },
});

const said = (ru: string, en: string): Act => ({
  kind: KIND.voice,
  state: 'command',
  payload: { text_normalized: text(ru, en) },
});

/**
 * The picture does not depend on the car: every plate shows the same file.
 */
const plate = (number: string, mark: string, model: string, color: string, forbidden: boolean): Act => ({
  kind: KIND.vehicle,
  device: 'garage_barrier',
  payload: {
    ...{ text: number, mark, model, color, forbidden },
    snapshot: 'plates/gate/1.jpg',
    images: ['plates/gate/1.jpg'],
  },
});

/**
 * Yielding it copies only the top level, so all events of this car share one payload object. Treat
 * it as read-only.
 */
const ours = plate('А123ВС77', 'Lada', 'Vesta', text('серый', 'grey'), false);
/**
 * SELDOM refers to these by place: the first comes every 9 days and is forbidden, the second every
 * 12.
 */
const strangers = [
  plate('К404ОР99', 'Kia', 'Rio', text('белый', 'white'), true),
  plate('М050ТТ197', 'GAZ', 'Next', text('жёлтый', 'yellow'), false),
];

const PHRASES = [
  said('включи свет на кухне', 'turn on the light in the kitchen'),
  said('какая погода завтра', 'what is the weather tomorrow'),
  said('закрой шторы в спальне', 'close the bedroom curtains'),
  said('сделай потише', 'turn it down'),
];

/** Things that happen now and then: once in so many days. */
const SELDOM: [days: number, hour: number, act: (at: number) => Act][] = [
  [
    3,
    11,
    (at) => ({
      kind: KIND.camera,
      device: 'terrace_camera',
      state: 'cat',
      payload: recording('terrace', at),
    }),
  ],
  [9, 16, () => strangers[0]],
  [12, 10, () => strangers[1]],
  [11, 13, () => ({ kind: KIND.event, device: 'study_window', state: 'magnet' })],
  [
    24,
    9,
    () => ({
      kind: KIND.voice,
      state: 'command_error',
      payload: { text_normalized: text('не расслышала', 'did not catch that') },
    }),
  ],
  [
    27,
    4,
    () => ({
      kind: KIND.info,
      device: 'hub',
      payload: { type: 'ip_change', old_value: '192.168.1.20', new_value: '192.168.1.34' },
    }),
  ],
  [31, 12, () => ({ kind: KIND.critical, device: 'boiler', state: text('Низкое давление', 'Low pressure') })],
  [45, 15, () => ({ kind: KIND.added, device: 'bedroom_night_light' })],
  [58, 15, () => ({ kind: KIND.removed, device: 'garage_light' })],
  [
    70,
    20,
    () => ({
      kind: KIND.ruleRemoved,
      words: text('Правило «Полив газона» удалено', 'The rule “Lawn watering” was deleted'),
    }),
  ],
  [
    71,
    20,
    () => ({
      kind: KIND.ruleAdded,
      words: text('Добавлено правило «Полив газона»', 'The rule “Lawn watering” was added'),
    }),
  ],
  [
    90,
    21,
    () => ({
      kind: KIND.sceneRemoved,
      words: text('Сцена «Гости» удалена', 'The scene “Guests” was deleted'),
    }),
  ],
];

/**
 * Events do not come out in order of time: the rare ones follow the night, even one due at 4 in
 * the morning. The caller has to sort them.
 */
function* day(start: number, random: Random): Generator<Happening> {
  const date = new Date(start);
  // Sunday is 0 and Saturday 6, and both leave 0 when divided by 6; Monday to Friday leave 1 to 5.
  const isWorkday = date.getDay() % 6 !== 0;
  /** About that time. */
  const at = (hour: number, minute: number): number =>
    start + (hour * 60 + minute + Math.floor(random() * 12)) * MINUTE + Math.floor(random() * 60) * 1000;

  // The hour goes through at, which adds up to 11 minutes and 59 seconds, so a working day opens
  // between 6:40:00 and 6:51:59.
  const morning = isWorkday ? 6 : 9;
  yield {
    at: at(morning, 40),
    ...rule('bedroom_curtains', text('Шторы: Открыть (Спальня)', 'Curtains: Open (Bedroom)')),
  };
  yield { at: at(morning, 55), ...manual('kitchen_island', 'power_on', 2) };
  yield { at: at(morning + 1, 10), kind: KIND.hand, device: 'kitchen_kettle', code: 'power_on' };
  yield { at: at(morning + 1, 25), ...PHRASES[Math.floor(random() * PHRASES.length)] };

  if (isWorkday) {
    yield { at: at(8, 5), kind: KIND.event, device: 'hall_door', state: 'magnet' };
    yield { at: at(8, 18), ...manual('hall_lock', 'command_lock', 1) };
    yield { at: at(8, 31), ...ours };
    yield { at: at(8, 45), ...rule('hall_light', text('Свет: Выключено (Прихожая)', 'Light: Off (Hall)')) };
  }
  // The courier comes on Wednesdays.
  if (date.getDay() === 3) {
    // Drawn once and kept, because the recording, the end and the face all build on the same
    // moment. Another call of at would give another time.
    const ring = at(14, 20);
    const payload = recording('visitor', ring);
    yield {
      at: ring,
      until: ring + MINUTE,
      kind: KIND.camera,
      device: 'hall_camera',
      state: 'person',
      payload,
    };
    // The spread brings a video along, and undefined after it takes the value away, so the face
    // has pictures but no clip.
    const face = { ...recording('visitor', ring + 9000, { forbidden: false }), video: undefined };
    yield {
      at: ring + 9000,
      kind: KIND.face,
      device: 'hall_camera',
      state: text('курьер', 'courier'),
      payload: face,
    };
  }
  const evening = isWorkday ? 18 : 16;
  // The arrival is kept for the same reason: plate, gate and motion follow it by 20 seconds, 4
  // minutes and 6 minutes, so their order holds whatever was drawn.
  const home = at(evening, 20);
  const payload = recording('gate', home);
  yield { at: home, until: home + MINUTE, kind: KIND.camera, device: 'gate_camera', state: 'car', payload };
  yield { at: home + 20_000, ...ours };
  yield { at: home + 4 * MINUTE, ...byHomeKit('garage_gate', 'power', 'TargetDoorState', 'on') };
  yield { at: home + 6 * MINUTE, kind: KIND.event, device: 'hall_motion', state: 'motion' };
  yield { at: at(evening + 1, 30), ...manual('living_chandelier', 'power_on', 1) };
  yield { at: at(20, 40), ...byHomeKit('living_floor_lamp', 'power', 'On', random() < 0.5 ? 'on' : 'off') };
  yield { at: at(22, 50), ...manual('living_chandelier', 'power_off', 1) };
  yield {
    at: at(23, 20),
    ...rule('bedroom_curtains', text('Шторы: Закрыть (Спальня)', 'Curtains: Close (Bedroom)')),
  };

  const number = Math.floor(start / DAY);
  for (const [index, [days, hour, act]] of SELDOM.entries()) {
    // An event happens when the remainder is 0. The index shifts each row by five more days, so
    // rows do not all count from the same date. For the third row, day 20006 gives 20016, a
    // multiple of 12, and it happens; day 20007 leaves 1 and is skipped.
    if ((number + index * 5) % days) continue;
    // Handed to the act as well, so that a recording carries the same time as its event.
    const moment = at(hour, 15);
    yield { at: moment, ...act(moment) };
  }
}

/** The year until `end`, oldest first. */
export function yearBefore(end: number): Happening[] {
  const last = new Date(end);
  // Counts back in calendar days, not in steps of 24 hours, so a clock change does not move the
  // start of a day. Date accepts days below 1: five days back from 3 March asks for day -2 and
  // lands in February.
  const midnight = (back: number) =>
    new Date(last.getFullYear(), last.getMonth(), last.getDate() - back).getTime();
  const all: Happening[] = [];
  // Both ends are included, which makes 366 days, the last being the day of `end` itself.
  for (let back = 365; back >= 0; back--) {
    const start = midnight(back);
    // Cuts off what would happen at `end` or later that day. Only the start is checked, so an
    // event may still finish after it.
    for (const event of day(start, seeded(Math.floor(start / DAY)))) if (event.at < end) all.push(event);
  }
  return all.sort((a, b) => a.at - b.at);
}
