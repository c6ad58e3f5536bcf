/*
 * Builds the hallway, which has the most connected devices of the rooms here: an intercom whose
 * ringing changes the picture of the entrance camera, a vacuum cleaner that draws its own map, and
 * a home mode that carries three dashboards. Most devices are just a description with traits.
 * Where one value must follow another, a settle function returns the fields to change, and a drift
 * function returns changes that come about without a command. Both return an empty object when
 * nothing is to change, so the rest of the status is left as it is.
 */
import { device, model } from '../device';
import { climateDashboard } from '../dashboards/climate';
import { eveningDashboard } from '../dashboards/evening';
import { upstairsDashboard } from '../dashboards/upstairs';
import { floorPlan } from '../pictures';
import { text } from '../text';
import { choice, power, reading, tile, toggle } from '../traits/basics';
import { camera } from '../traits/camera';
import { co2, humidity, temperature } from '../traits/climate';
import { press } from '../traits/house';
import { brightness, load } from '../traits/light';
import { battery, door, motion } from '../traits/sensors';
import { room } from './room';

/** "call" is true while somebody rings; the door falls shut by itself. */
const doorStation = () =>
  device(
    { ident: 'hall_intercom', name: text('Домофон', 'Intercom'), icon: 'intercom', driver: 'sip.intercom' },
    tile({ buttons: [{ value: 1, title: text('Открыть', 'Open') }] }),
    {
      status: { call: false },
      // Opening the street door or silencing the bell also ends the call. The accept and reject
      // buttons do the same through their own changes, so each of the four ways leaves call false.
      settle: (status) => (status['power'] || status['silent'] ? { call: false } : {}),
      // Door and silence work like push buttons: a drift that finds one of them true sets it back
      // to false. A key is added only when its value is true, so an idle station yields no
      // changes.
      drift: (status) => ({
        ...(status['power'] ? { power: false } : {}),
        ...(status['silent'] ? { silent: false } : {}),
      }),
    },
    power(false, text('Дверь подъезда', 'Street door'), {
      buttons: [
        { value: false, title: text('Закрыта', 'Closed') },
        { value: true, title: text('Открыть', 'Open') },
      ],
    }),
    toggle('silent', false, text('Прервать звонок', 'Silence the bell')),
    press(
      { accept: text('Ответить', 'Answer'), reject: text('Отклонить', 'Decline') },
      { accept: { call: false }, reject: { call: false } },
    ),
  );

export function hall() {
  // Kept in a variable because the entrance camera reads its status: "visitor" while call is true,
  // "door" otherwise. The same object is then placed in the room. A second call of doorStation
  // would make another intercom, and the camera would miss the ringing of the one on the screen.
  const intercom = doorStation();
  // The entrance camera in system.ts has this room's number, 12, as its zone_id. The icons of the
  // lock are keyed by true and false, which as object keys are texts, and true is the open lock.
  // In the vacuum cleaner the names "cleaning" and "map" tie the parts together: a control is
  // listed under the header that its active_headers names, so a renamed header value has to be
  // changed there too.
  return room(12, text('Прихожая', 'Hallway'), [
    device(
      { ident: 'hall_light', name: text('Свет', 'Light'), icon: 'light', driver: 'relay' },
      power(true),
      load(12),
    ),
    device(
      {
        ident: 'hall_lock',
        name: text('Замок', 'Lock'),
        icon: 'doorlock',
        driver: 'zigbee.lock',
        path: 'lock',
      },
      tile({
        side_menu: true,
        modelIcon: model('power'),
        modelIcons: { true: 'doorlock-open', false: 'doorlock' },
      }),
      // On means open, as the lock of a dashboard shows it.
      power(false, text('Входная дверь', 'Front door'), {
        buttons: [
          { value: false, title: text('Закрыт', 'Locked') },
          { value: true, title: text('Открыт', 'Unlocked') },
        ],
      }),
      battery(76),
    ),
    device(
      {
        ident: 'hall_camera',
        name: text('Камера у входа', 'Entrance camera'),
        icon: 'camera',
        driver: 'onvif.camera',
        path: 'camera',
      },
      tile({ iconTitle: text('Камера', 'Camera') }),
      camera(() => (intercom.status['call'] ? 'visitor' : 'door'), {
        position: 1,
        turns: true,
        light: true,
        lock: true,
        recorder: 'door',
      }),
    ),
    intercom,
    device(
      {
        ident: 'hall_security',
        name: text('Охрана', 'Security'),
        icon: 'security',
        driver: 'virtual.security',
      },
      tile({ switch_type: 1 }),
      power(false, text('Охрана', 'Security'), { extra_capability: 'security_armed', leftMenu: true }),
    ),
    device(
      { ident: 'hall_motion', name: text('Движение', 'Motion'), icon: 'motion', driver: 'zigbee.sensor' },
      motion(),
      temperature(21),
      humidity(42),
      co2(580),
      reading('motion_value', 34, text('Движение', 'Activity'), '', { round: 0, drift: 20 }),
      battery(64),
    ),
    device(
      {
        ident: 'hall_door',
        name: text('Входная дверь', 'Front door'),
        icon: 'door_sensor',
        driver: 'zigbee.sensor',
      },
      door(),
      battery(82),
    ),
    device(
      {
        ident: 'hall_vacuum',
        name: text('Пылесос', 'Vacuum cleaner'),
        icon: 'vacuum_cleaner',
        driver: 'wifi.vacuum',
      },
      tile({
        refresh: true,
        header_items: [
          { ident: 'cleaning', title: text('Уборка', 'Cleaning'), value: 'cleaning' },
          { ident: 'map', title: text('Карта', 'Map'), value: 'map' },
        ],
        header_value: 'cleaning',
      }),
      power(false, text('Уборка', 'Cleaning'), { active_headers: ['cleaning'] }),
      choice(
        'suction',
        2,
        text('Мощность', 'Suction'),
        [
          { value: 1, title: text('Тихо', 'Quiet') },
          { value: 2, title: text('Норма', 'Normal') },
          { value: 3, title: text('Турбо', 'Turbo') },
        ],
        { active_headers: ['cleaning'] },
      ),
      press(
        { dock: text('На базу', 'To the dock'), find: text('Найти', 'Find') },
        { dock: { power: false } },
      ),
      {
        functions: [
          {
            type: 'map',
            view: 'image',
            title: text('Карта', 'Map'),
            model: model('map'),
            active_headers: ['map'],
          },
        ],
        // The map is drawn from the cleaned percentage instead of being kept on its own, so
        // picture and number agree. The image function below the header "map" shows this field.
        settle: (status) => ({ map: floorPlan(Number(status['cleaned'])) }),
        // Moves on only while the cleaner runs, and then in about one drift out of ten. The
        // remainder by 101 keeps the value from 0 to 100: 60 becomes 61, 99 becomes 100, and 100
        // starts again at 0.
        drift: (status, { random }) =>
          status['power'] && random() < 0.1 ? { cleaned: (Number(status['cleaned']) + 1) % 101 } : {},
      },
      reading('cleaned', 60, text('Убрано', 'Cleaned'), '%'),
      battery(100),
    ),
    device(
      { ident: 'home_mode', name: text('Режим дома', 'Home mode'), icon: 'home', driver: 'virtual.modes' },
      tile({
        hide_switch: true,
        hide_icon: true,
        dashboard: eveningDashboard(),
        dashboards: [climateDashboard(), upstairsDashboard()],
      }),
      choice('mode', 'evening', text('Режим', 'Mode'), [
        { value: 'home', title: text('Дома', 'Home'), icon: 'home' },
        { value: 'evening', title: text('Вечер', 'Evening'), icon: 'tv' },
        { value: 'night', title: text('Ночь', 'Night'), icon: 'night' },
        { value: 'away', title: text('Ушли', 'Away'), icon: 'doorlock' },
      ]),
    ),
    device(
      { ident: 'hall_mirror', name: text('Зеркало', 'Mirror'), icon: 'light', driver: 'relay' },
      power(false),
      brightness(60),
      load(8),
    ),
  ]);
}
