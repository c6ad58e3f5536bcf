/*
 * Pairs the name of each symbol in the sprite with the source of its picture, and tells how large
 * a box it gets. The tables below are gathered in GROUPS, whose order is the order of the sprite,
 * and boxOf works from the name alone, whichever table holds it. Drawings that take a parameter,
 * and the flags, are built once while the module loads; nothing changes afterwards. Turning names
 * and drawings into symbols is left to whoever imports this.
 */
import { gate, OWN, stairs, WEATHER } from './drawings.mjs';

/*
 * Our names, in the order of the sprite. A text names an icon of the Tabler set; `own` is a drawing of ours under the same
 * name. A drawing may stand here itself, and a list is drawn one over another.
 */

const own = Symbol('a drawing of ours');
/**
 * A symbol equals only itself, so `own` can never be mistaken for an icon name, and an importer
 * must compare with this very export. OWN goes out beside it because the marker says only that a
 * drawing exists under the same name, not what it is.
 */
export { own, OWN };

/**
 * The room, player and input prefixes matter here: boxOf gives such names a square of 24 × 24. Of
 * the others, three have their own entry in BOXES, while device-not-connected matches no rule and
 * gets the usual 32 × 24.
 */
const HEAD = {
  'input-show-password': 'eye',
  'input-hide-password': 'eye-off',
  'room-living': 'sofa',
  'room-kitchen': 'tools-kitchen-2',
  'room-dining': own,
  'room-bedroom': 'bed',
  'room-nursery': 'horse-toy',
  'room-office': 'desk',
  'room-hall': 'door',
  'room-bath': 'bath',
  'room-shower': own,
  'room-toilet': own,
  'room-laundry': 'wash-machine',
  'room-wardrobe': 'hanger',
  'room-garage': 'car-garage',
  'room-utility': 'tool',
  'room-storage': 'box',
  'room-balcony': own,
  'room-garden': 'tree',
  'room-stairs': 'stairs',
  'room-home': 'home',
  'player-menu': 'menu-2',
  'player-app-window': 'app-window',
  'player-power': 'power',
  'player-previous': 'player-skip-back',
  'player-next': 'player-skip-forward',
  'player-play': 'player-play',
  'player-pause': 'player-pause',
  'player-tv': 'device-tv',
  'player-volume': 'volume',
  'player-minus': 'minus',
  'player-plus': 'plus',
  'player-up': 'chevron-up',
  'player-down': 'chevron-down',
  'player-left': 'chevron-left',
  'player-right': 'chevron-right',
  'player-check': 'check',
  'connected-local': own,
  'not-connected': own,
  'connected-cloud': 'cloud',
  'device-not-connected': 'wifi-off',
};

const UI = {
  calendar: 'calendar',
  play: 'player-play',
  next: 'player-skip-forward',
  previous: 'player-skip-back',
  brightness_min: 'brightness-down',
  brightness_max: 'brightness-up',
  up: 'chevron-up',
  down: 'chevron-down',
  volume_mute: 'volume-3',
  equals: 'equal',
  more: 'math-greater',
  less: 'math-lower',
  not_equals: 'equal-not',
  error: 'alert-triangle',
  active: 'check',
  close: 'x',
  find: 'search',
  'diff-up': own,
  'diff-down': own,
  diff: own,
  by_time: 'clock',
  by_condition: 'arrows-split-2',
  download: 'download',
};

/**
 * A value of `own` is looked up under the full key, prefix included. header-co2 therefore takes
 * OWN.co2 directly, sharing the drawing that DEVICES has under co2.
 */
const HEADER = {
  'header-back': 'arrow-left',
  'header-up': 'arrow-up',
  'header-plus': 'plus',
  'header-find': 'search',
  'header-filter': 'adjustments-horizontal',
  'header-check': 'checks',
  'header-down': 'arrow-down',
  'header-save1': 'device-floppy',
  'header-save2': 'check',
  'header-save3': 'circle-check',
  'header-save': 'device-floppy',
  'header-save5': 'file-check',
  'header-save6': 'cloud-upload',
  'header-close': 'x',
  'header-temp_sensor': 'temperature',
  'header-humidity_sensor': 'droplet',
  'header-co2': OWN.co2,
  'header-intercom': 'phone',
  'header-intercom1': own,
  'header-cancel': 'x',
  'header-edit': 'pencil',
  'header-menu': 'menu-2',
  'header-mic': 'microphone',
};

const FOOTER = {
  'footer-dashboard': own,
  'footer-events': 'bell',
  'footer-automation': 'bolt',
  'footer-video': 'device-cctv',
  'footer-settings': 'settings',
  multimedia: 'music',
};

/**
 * The numbers passed to stairs match their keys, but those passed to gate are one lower: gate1 is
 * gate(0) and gate4 is gate(3).
 */
const DEVICES = {
  light: 'bulb',
  chandelier: own,
  rgb_lamp: own,
  rgb_strip: own,
  rgb_led: own,
  table_lamp: 'lamp',
  spotlight: own,
  sconce: own,
  facade_light: own,
  tv: 'device-tv',
  gamepad: 'device-gamepad-2',
  music_note: 'music',
  camera: 'device-cctv',
  security: 'shield-lock',
  intercom: 'phone',
  doorlock: 'lock',
  'doorlock-open': 'lock-open',
  night: 'moon',
  home: 'home',
  'stairs-0': stairs(0),
  'stairs-1': stairs(1),
  'stairs-2': stairs(2),
  'stairs-3': stairs(3),
  gates: own,
  socket: 'plug',
  infrared: own,
  faucet: own,
  valve: own,
  pump: own,
  hub: 'router',
  view_column: own,
  louvers: own,
  marquise: own,
  gate1: gate(0),
  gate2: gate(1),
  gate3: gate(2),
  gate4: gate(3),
  floor_heater: own,
  heater: own,
  heater1: own,
  convector: own,
  humidifier: own,
  ac_unit: 'air-conditioning',
  fan: 'propeller',
  dryer: own,
  cooling: 'snowflake',
  'anti-icing': own,
  co2: own,
  voc: own,
  p2: own,
  multisensor: own,
  temp_sensor: 'temperature',
  humidity_sensor: 'droplet',
  door_sensor: own,
  counter: own,
  motion: own,
  leak: own,
  gas_leak: own,
  smoke: 'alarm-smoke',
  kettle: own,
  exhaust_hood: own,
  fridge: 'fridge',
  washing_machine: 'wash-machine',
  microwave: 'microwave',
  dish_washer: own,
  oven: own,
  stove: own,
  vacuum_cleaner: 'vacuum-cleaner',
  pool: 'pool',
  squirt: own,
  speaker: 'device-speaker',
  battery: 'battery-3',
  remote: 'device-remote',
  projector: 'device-projector',
  auto: 'circle-letter-a',
  car_charger: 'charging-pile',
  solar_panel: 'solar-panel',
  coffee: 'coffee',
  aquarium: 'fish',
  bell: 'bell-ringing',
};

/**
 * Several names may share one icon, as right, arrow_right and right_arrow do. Each is still an
 * entry of its own, so changing the icon of one leaves the others as they are.
 */
const CONTROLS = {
  add: 'plus',
  plus: 'plus',
  minus: 'minus',
  edit: 'pencil',
  delete: 'trash',
  info: 'info-circle',
  save: 'device-floppy',
  folder: 'folder',
  back: 'arrow-left',
  left: 'chevron-left',
  right: 'chevron-right',
  arrow_right: 'chevron-right',
  right_arrow: 'chevron-right',
  power: 'power',
  pause: 'player-pause',
  images: 'photo',
  mic: 'microphone',
  'camera-up': 'chevron-up',
  'camera-left': 'chevron-left',
  'camera-right': 'chevron-right',
  'camera-down': 'chevron-down',
  'camera-play': 'player-play',
  'camera-pause': 'player-pause',
  'camera-light': 'bulb',
  'camera-doorlock': 'lock',
  'camera-config': 'settings',
  'camera-full_screen': 'maximize',
  stop: 'player-stop',
};

const SETTINGS = {
  'settings-profile': 'user',
  'settings-servers': 'server',
  'settings-zones': 'building-community',
  'settings-devices': 'devices',
  'settings-users': 'users',
  'settings-stats': 'chart-bar',
  'settings-common': 'settings',
  'settings-network': 'network',
  'settings-logs': 'file-text',
  'settings-updates': 'refresh',
  'settings-about': 'info-circle',
  summary: 'layout-list',
};

/**
 * Twelve entries come out of the loop, speed_0 with number-0 up to speed_11 with number-11. The
 * line for speed_12 stands after the spread, so it would win even if the loop were made longer.
 */
const SPEED = {
  ...Object.fromEntries(Array.from({ length: 12 }, (_, speed) => [`speed_${speed}`, `number-${speed}`])),
  speed_12: own,
};

/**
 * Many night names use the day's picture again, such as rain, sleet and snow, while the chance
 * names have night drawings; flurries and snow share one there. The prefix brings a box of 64 ×
 * 64, except for sunrise and sunset, which BOXES sets to 30 × 30. A misspelt property of WEATHER
 * would give undefined here without any error.
 */
const WEATHER_ICONS = {
  'weather-temperature': 'temperature',
  'weather-humidity': 'droplet',
  'weather-wind': 'wind',
  'weather-pressure': 'gauge',
  'weather-sun': 'sun',
  'weather-cloud': 'cloud',
  'weather-umbrella': 'umbrella',
  'weather-snowflake': 'snowflake',
  'weather-icon-cloudy': 'cloud',
  'weather-icon-flurries': WEATHER.flurries,
  'weather-icon-fog': WEATHER.fog,
  'weather-icon-hazy': 'haze',
  'weather-icon-mostlycloudy': WEATHER.mostly,
  'weather-icon-mostlysunny': WEATHER.fair,
  'weather-icon-partlycloudy': WEATHER.partly,
  'weather-icon-partlysunny': WEATHER.partly,
  'weather-icon-rain': WEATHER.rain,
  'weather-icon-sleet': WEATHER.sleet,
  'weather-icon-snow': WEATHER.snow,
  'weather-icon-sunny': 'sun',
  'weather-icon-tstorms': WEATHER.tstorms,
  'weather-icon-unknown': 'cloud-question',
  'weather-icon-night-chanceflurries': WEATHER.nightSnow,
  'weather-icon-night-chancerain': WEATHER.nightRain,
  'weather-icon-night-chancesleet': WEATHER.nightSleet,
  'weather-icon-night-chancesnow': WEATHER.nightSnow,
  'weather-icon-night-chancetstorms': WEATHER.nightStorm,
  'weather-icon-night-clear': 'moon',
  'weather-icon-night-cloudy': 'cloud',
  'weather-icon-night-flurries': WEATHER.flurries,
  'weather-icon-night-fog': WEATHER.nightFog,
  'weather-icon-night-hazy': 'haze-moon',
  'weather-icon-night-mostlycloudy': WEATHER.mostlyNight,
  'weather-icon-night-mostlysunny': WEATHER.fairNight,
  'weather-icon-night-partlycloudy': WEATHER.partlyNight,
  'weather-icon-night-partlysunny': WEATHER.partlyNight,
  'weather-icon-night-rain': WEATHER.rain,
  'weather-icon-night-sleet': WEATHER.sleet,
  'weather-icon-night-snow': WEATHER.snow,
  'weather-icon-night-sunny': 'moon',
  'weather-icon-night-tstorms': WEATHER.tstorms,
  'weather-icon-night-unknown': 'cloud-question',
  'weather-icon-sunrise': 'sunrise',
  'weather-icon-sunset': 'sunset',
  exclamation: 'alert-circle',
  'drag-drop': 'grip-vertical',
  resize: 'arrows-diagonal-2',
};

const CLIENTS = { android: 'brand-android', apple: 'brand-apple', windows: 'brand-windows' };

/**
 * Motion, door and leak name their drawings through OWN because the keys differ: `own` would look
 * for trigger_motion, not motion.
 */
const TRIGGERS = {
  hand: 'hand-stop',
  vehicle: 'car',
  heating: 'flame',
  scenes: 'wand',
  trigger_time: 'clock',
  trigger_weekday: 'calendar-week',
  trigger_sunrise: 'sunrise',
  trigger_sunset: 'sunset',
  trigger_device: 'devices',
  trigger_scene: 'wand',
  trigger_push: 'device-mobile-message',
  trigger_voice: 'microphone',
  trigger_button: 'hand-click',
  trigger_motion: OWN.motion,
  trigger_door: OWN.door_sensor,
  trigger_temperature: 'temperature',
  trigger_humidity: 'droplet',
  trigger_power: 'power',
  trigger_leak: OWN.leak,
  trigger_smoke: 'alarm-smoke',
  trigger_presence: 'user-check',
  trigger_absence: 'user-off',
  trigger_delay: 'hourglass',
  trigger_repeat: 'repeat',
  trigger_light: 'brightness-up',
};

/**
 * Order counts in the list for hot water: the droplet comes first and the heat drawing lies over
 * it. That drawing is OWN.heat, whereas counter_heat with `own` means the one stored under
 * counter_heat.
 */
const COUNTERS = {
  counter_electricity: 'bolt',
  counter_cold_water: 'droplet',
  counter_hot_water: ['droplet', OWN.heat],
  counter_gas: 'flame',
  counter_heat: own,
  counter_traffic: 'arrows-up-down',
  counter_money: 'coins',
  counter_time: 'clock-hour-4',
  counter_total: 'sum',
};

/** The flags have colours of the theme. */
const fill = (color, ...shapes) => shapes.map((d) => `<path fill="var(--${color})" d="${d}"/>`).join('');
/** Rows of five-pointed stars, so far apart that two such fields fit into one another. */
function stars(rows, columns, left, top) {
  // Starts at the upper tip and uses relative steps only, so the move before it places the whole
  // star. It reaches 16 to either side of the tip and 30 below it.
  const star = 'l4 11h12l-10 7l4 12l-10-7l-10 7l4-12l-10-7h12z';
  return Array.from({ length: rows * columns }, (_, i) => {
    // Counts along a row before going down: with 6 columns, i = 7 is column 1 of row 1.
    const [column, row] = [i % columns, Math.floor(i / columns)];
    // `top` is the middle of the first row, and the tip lies 18 above it. For stars(5, 6, 26, 34),
    // i = 7 starts at 26 + 48 = 74 and 34 - 18 + 52 = 68.
    return `M${left + column * 48} ${top - 18 + row * 52}${star}`;
  }).join('');
}

/** White ends on white without it. */
const FRAME = '<path fill="none" stroke="var(--separator-color)" stroke-width="12" d="M6 6h500v500H6z"/>';

/**
 * Later shapes cover earlier ones, so the order matters. In the second flag six light stripes on a
 * red ground leave seven red ones, then the blue field hides their left part down to 276, where
 * the fifth light stripe begins. The star fields are 24 and 26 apart, half of the steps 48 and 52,
 * so the 20 stars sit between the 30. The frame comes last; its stroke of 12 around a line at 6
 * just fills the outer edge from 0 to 12.
 */
const FLAGS = {
  'flag-icon-css-ru':
    fill('player-on-accent', 'M0 0h512v171H0z') +
    fill('flag-ru-blue', 'M0 171h512v170H0z') +
    fill('flag-ru-red', 'M0 341h512v171H0z') +
    FRAME,
  'flag-icon-css-us':
    fill('flag-us-red', 'M0 0h512v512H0z') +
    fill('player-on-accent', [39, 118, 197, 276, 354, 433].map((y) => `M0 ${y}h512v39H0z`).join('')) +
    fill('flag-us-blue', 'M0 0h292v276H0z') +
    fill('player-on-accent', stars(5, 6, 26, 34) + stars(4, 5, 50, 60)) +
    FRAME,
};

/**
 * Pairs rather than an object, because the label ui occurs twice and an object would keep only the
 * later table.
 */
export const GROUPS = [
  ['', HEAD],
  ['localization', FLAGS],
  ['ui', UI],
  ['header', HEADER],
  ['footer', FOOTER],
  ['devices', DEVICES],
  ['ui', CONTROLS],
  ['settings', SETTINGS],
  ['speed', SPEED],
  ['weather', WEATHER_ICONS],
  ['client devices', CLIENTS],
  ['triggers', TRIGGERS],
  ['counters', COUNTERS],
];

/** Boxes that are not the usual 32 × 24: width, height, and whether the symbol says them as its size too. */
const BOXES = {
  equals: [33, 25, true],
  more: [33, 25, true],
  less: [33, 25, true],
  not_equals: [33, 25, true],
  error: [33, 25, true],
  brightness_min: [14, 14, true],
  brightness_max: [20, 20, true],
  'diff-up': [19, 12],
  'diff-down': [19, 12],
  diff: [12, 12],
  exclamation: [12, 12],
  resize: [18, 18],
  'connected-local': [21, 9],
  'not-connected': [22, 9],
  'connected-cloud': [22, 12],
  'header-temp_sensor': [26, 32],
  'header-humidity_sensor': [26, 32],
  'header-close': [32, 32, true],
  'header-co2': [32, 32, true],
  'header-intercom': [32, 32, true],
  'header-intercom1': [50, 38],
  'weather-icon-sunrise': [30, 30],
  'weather-icon-sunset': [30, 30],
  android: [106.23, 122.88],
  apple: [640, 640],
  windows: [640, 640],
};

/**
 * Goes from the most exact rule to the most general. Only entries of BOXES can have a third value;
 * for all other names it is undefined, which counts as no.
 */
export function boxOf(name) {
  // Must stay ahead of the prefixes, or weather-icon-sunrise would get 64 × 64 instead of its 30 ×
  // 30. The array returned is the one in the table, so callers must not change it.
  if (BOXES[name]) return BOXES[name];
  // The hyphen belongs to the rule: player-play matches, play does not.
  if (/^(room|player|input)-/.test(name)) return [24, 24];
  if (name.startsWith('flag-')) return [512, 512];
  if (name.startsWith('weather-')) return [64, 64];
  // Also the answer for a name that no table has, so a misspelt one passes here without an error.
  return [32, 24];
}
