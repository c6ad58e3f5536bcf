/*
 * What no icon set has, drawn on the same grid: 24 × 24, lines without colour and width, round ends. The small functions
 * put several parts together, so that a family looks like one.
 */

const paths = (...lines) => lines.map((d) => `<path d="${d}"/>`).join('');
/**
 * The arguments are the centre and the radius. A circle stays an element of its own in the sprite,
 * whereas tools/sprite/build.mjs joins neighbouring paths into one as long as each begins with a
 * capital M.
 */
const circle = (x, y, r) => `<circle cx="${x}" cy="${y}" r="${r}"/>`;
/**
 * Takes the upper left corner, the size and the corner radius. SVG uses `rx` for both directions
 * when `ry` is absent, so the corners are round and not oval.
 */
const rect = (x, y, width, height, r) =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${r}"/>`;

// ——— weather: a cloud with what hides behind it and falls from it

const CLOUD = 'M6.5 15.5h10.6a3.4 3.4 0 0 0 .5-6.8a5.6 5.6 0 0 0-10.8-1a3.9 3.9 0 0 0-.3 7.8z';
/**
 * Smaller than CLOUD and with its base at y = 20 instead of 15.5: that leaves the upper right free
 * for a sun or moon, but no room for rain below.
 */
const LOW_CLOUD = 'M5.8 20h8.8a3 3 0 0 0 .4-6a4.7 4.7 0 0 0-9-.8a3.4 3.4 0 0 0-.2 6.8z';
/**
 * The outline of CLOUD, started 1.2 further left and 4.5 lower. All commands after the M are
 * relative, so moving the start moves the whole cloud.
 */
const WIDE_CLOUD = 'M5.3 20h10.6a3.4 3.4 0 0 0 .5-6.8a5.6 5.6 0 0 0-10.8-1a3.9 3.9 0 0 0-.3 7.8z';
/**
 * The cloud is a mere outline and hides nothing, so the disc is an open arc that stops where
 * LOW_CLOUD begins, and the rays on the cloud's side are left out. Whoever moves the cloud must
 * fit this arc again.
 */
const SUN_BEHIND = [
  'M12.6 8.6a3.8 3.8 0 1 1 5 4.9',
  'M16.4 2.2v1.3',
  'M21.2 4.2l-.9.9',
  'M23 9h-1.3',
  'M11.6 4.2l.9.9',
];
/**
 * Two arcs meet in the upper tip of the crescent; its lower end stays open where LOW_CLOUD stands
 * in front.
 */
const MOON_BEHIND = ['M12.4 9.3a5 5 0 0 0 3.1-5.6a5.6 5.6 0 0 1 3.4 9.9'];
/** A clear sky with one small cloud. */
const SMALL_CLOUD = 'M13 20.5h5.8a2.4 2.4 0 0 0 .2-4.8a3.7 3.7 0 0 0-7-.5a2.7 2.7 0 0 0 1 5.3z';
/**
 * An open arc again, with the gap at the lower right for SMALL_CLOUD. Of eight rays the five that
 * the cloud does not touch are drawn: up, left, and three diagonals.
 */
const BIG_SUN = [
  'M8.3 13.6a4.4 4.4 0 1 1 7-3.1',
  'M11 2.2v1.4',
  'M3.2 10h1.4',
  'M5.5 4.5l1 1',
  'M16.5 4.5l-1 1',
  'M5.5 15.5l1-1',
];
/**
 * The crescent is left open at the lower right, where SMALL_CLOUD closes the picture.
 */
const BIG_MOON = ['M8.8 17.2A6.8 6.8 0 0 1 9.4 4a5.9 5.9 0 0 0 8.8 7.7'];
/**
 * Placed for CLOUD, whose base is at y = 15.5: drops start at 18.5 and end at 21.5. A line of
 * length .01 shows as a dot thanks to its round ends. Each entry must begin with a capital M and
 * two plain numbers, as `lightAnd` shifts only what has that form.
 */
const FALL = {
  rain: ['M8 18.5l-1 3', 'M12.5 18.5l-1 3', 'M17 18.5l-1 3'],
  chancerain: ['M9.5 18.5l-1 3', 'M14.5 18.5l-1 3'],
  snow: ['M7.5 19v.01', 'M12 19v.01', 'M16.5 19v.01', 'M9.7 21.8v.01', 'M14.3 21.8v.01'],
  flurries: ['M9 19v.01', 'M14.5 19v.01', 'M11.8 21.8v.01'],
  sleet: ['M8 18.5l-1 3', 'M12.3 19v.01', 'M12.3 21.8v.01', 'M17 18.5l-1 3'],
  tstorms: ['M12.5 16.5l-2.4 3h3.2l-2.2 3'],
  fog: ['M4 18.8h13', 'M7 21.8h13'],
};

/**
 * A name that FALL lacks stops the script here, since undefined cannot be spread into the
 * arguments.
 */
const cloudWith = (fall) => paths(CLOUD, ...FALL[fall]);
/**
 * Fits only lights cut out for LOW_CLOUD; the BIG ones leave their gap for SMALL_CLOUD.
 */
const behind = (light) => paths(LOW_CLOUD, ...light);
/** Light above a smaller cloud, and what falls from it. */
const lightAnd = (light, fall) =>
  `<g transform="translate(0 -2.4) scale(.96)">${behind(light)}</g>${paths(
    ...FALL[fall].map((d) =>
      d.replace(/^M([\d.]+) ([\d.]+)/, (_, x, y) => `M${Number(x) - 2} ${Number(y) + 0.4}`),
    ),
  )}`;

/**
 * In the night pictures with something falling, the group is scaled and raised, so the cloud's
 * base comes to 20 × 0.96 − 2.4 = 16.8. The fall moves 2 left and 0.4 down to stand under it: for
 * `nightRain` the drop at 9.5, 18.5 starts at 7.5, 18.9.
 */
export const WEATHER = {
  flurries: cloudWith('flurries'),
  fog: cloudWith('fog'),
  rain: cloudWith('rain'),
  sleet: cloudWith('sleet'),
  snow: cloudWith('snow'),
  tstorms: cloudWith('tstorms'),
  mostly: paths(
    WIDE_CLOUD,
    'M14.9 6.3a3.4 3.4 0 1 1 5.5 3.9',
    'M18 1.5v.7',
    'M22.4 3.2l-.5 .5',
    'M13.6 3.2l.5 .5',
  ),
  mostlyNight: paths(WIDE_CLOUD, 'M15 6.5a4 4 0 0 0 2.5-4.3a4.8 4.8 0 0 1 2.7 8'),
  partly: behind(SUN_BEHIND),
  partlyNight: behind(MOON_BEHIND),
  fair: paths(SMALL_CLOUD, ...BIG_SUN),
  fairNight: paths(SMALL_CLOUD, ...BIG_MOON),
  nightRain: lightAnd(MOON_BEHIND, 'chancerain'),
  nightSnow: lightAnd(MOON_BEHIND, 'flurries'),
  nightSleet: lightAnd(MOON_BEHIND, 'sleet'),
  nightStorm: lightAnd(MOON_BEHIND, 'tstorms'),
  nightFog: lightAnd(MOON_BEHIND, 'fog'),
};

// ——— a staircase with a light over each of its first steps

const LIGHTS = [circle(4, 14.6, 0.9), circle(8.5, 9.6, 0.9), circle(13, 4.6, 0.9)];
/**
 * `lit` counts lamps from the bottom: 0 gives bare stairs, 2 the lamps over the two lowest steps,
 * and more than 3 adds nothing. Each lamp hangs 5.9 above its step, so a change to the stairs'
 * path needs the same change in LIGHTS.
 */
export const stairs = (lit) => paths('M3 20.5h4.5v-5H12v-5h4.5v-5H21') + LIGHTS.slice(0, lit).join('');

// ——— gates from closed to open

export const gate = (opening) => {
  // The inner edges of both leaves. At 0 they meet at x = 12; at 2 they stand at 7.6 and 16.4, so
  // each leaf is 4.6 wide. At 4 just 0.2 is left, and from 5 on the width turns negative, which
  // gives `h--2` and breaks the path.
  const [left, right] = [12 - opening * 2.2, 12 + opening * 2.2];
  // A leaf has three sides, as the post at x = 3 or x = 21 serves for the fourth. The crossbar at
  // 12.5 is halfway between its top at 7 and its bottom at 18.
  return paths(
    'M3 4v16',
    'M21 4v16',
    `M3 7h${left - 3}v11h-${left - 3}`,
    `M21 7h-${21 - right}v11h${21 - right}`,
    'M3 12.5h' + (left - 3),
    `M21 12.5h-${21 - right}`,
  );
};

/**
 * The round part has its lowest point at 12.8 + 5.5 = 18.3, which keeps it clear of the floor line
 * that `leak` draws at y = 21.
 */
const DROP = 'M12 3.5c3.5 4 5.5 6.6 5.5 9.3a5.5 5.5 0 0 1-11 0c0-2.7 2-5.3 5.5-9.3z';
/**
 * Five rays in one path. After the first, each small m starts from the end of the ray before, so
 * changing one ray shifts all that follow.
 */
const BULB_RAYS = 'M3 12h1m8-9v1m8 8h1m-15.4-6.4l.7 .7m12.1-.7l-.7 .7';
/**
 * Reaches from y = 6 to 17; the ribs of `heater` lie within that, and its feet start at the lower
 * edge.
 */
const PLATE = rect(4, 6, 16, 11, 2);

/**
 * tools/sprite/build.mjs looks a drawing up here by the icon's own name when the table marks it
 * with `own`, so a key has to be spelled as in the table. Colour and line width are left out,
 * because they come from the symbol or from the place where the icon is shown.
 */
export const OWN = {
  chandelier: paths('M12 3v4', 'M4.5 15a7.5 7.5 0 0 1 15 0z', 'M10 18.5a2.1 2.1 0 0 0 4 0'),
  rgb_lamp: paths(
    BULB_RAYS,
    'M9 16a5 5 0 1 1 6 0a3.5 3.5 0 0 0-1 3a2 2 0 0 1-4 0a3.5 3.5 0 0 0-1-3',
    'M10 12v.01',
    'M12 10v.01',
    'M14 12v.01',
  ),
  rgb_strip: rect(2.5, 8.5, 19, 7, 2) + circle(7, 12, 0.9) + circle(12, 12, 0.9) + circle(17, 12, 0.9),
  rgb_led: circle(12, 8, 4.2) + circle(8, 15, 4.2) + circle(16, 15, 4.2),
  spotlight: paths('M9 3h6v4l3 5H6l3-5z', 'M8 16l-1.5 4', 'M12 16v4', 'M16 16l1.5 4'),
  sconce: paths('M5 4v16', 'M5 15h5a3 3 0 0 0 3-3v-1', 'M9 11l2-6h5l2 6z'),
  facade_light: paths(
    'M4 20.5V9.5L12 4l8 5.5v11',
    'M10.5 20.5h3',
    'M12 17v-4.5',
    'M9 17.2l-1.8-3.6',
    'M15 17.2l1.8-3.6',
  ),
  gates: paths(
    'M3 4v17',
    'M21 4v17',
    'M3 9.5c3.5 0 6.5-1.3 9-4c2.5 2.7 5.5 4 9 4',
    'M3 18h18',
    'M12 5.5V18',
    'M7.5 8.7V18',
    'M16.5 8.7V18',
  ),
  infrared:
    rect(7.5, 9, 9, 12, 2) +
    paths('M12 13v.01', 'M10.5 17.2h3', 'M9.4 5.9a4 4 0 0 1 5.2 0', 'M6.7 3.2a8.2 8.2 0 0 1 10.6 0'),
  valve: paths('M3 9v8l9-4l9 4V9l-9 4z', 'M12 13V6', 'M8.5 6h7'),
  pump:
    circle(11, 11, 6) +
    paths('M11 5h9v4', 'M5 11H2.5', 'M6 19h10', 'M11 11l3-2.5', 'M11 11l1 3.8', 'M11 11l-3.8-1.2'),
  view_column: paths('M3 4h18', 'M5 4v16h3.2c2-3.5 2.8-9.5 2.8-16', 'M19 4v16h-3.2c-2-3.5-2.8-9.5-2.8-16'),
  louvers: paths('M4 4h16', 'M5 8h14', 'M5 12h14', 'M5 16h14', 'M12 16v4.5', 'M10.5 20.5h3'),
  marquise: paths(
    'M3 9l2.5-5h13L21 9z',
    'M3 9v2.5a2 2 0 0 0 4 0 2 2 0 0 0 4 0 2 2 0 0 0 4 0 2 2 0 0 0 4 0V9',
    'M6 15v5',
    'M18 15v5',
  ),
  floor_heater: paths(
    'M4 20h16',
    'M7.5 16c-1.6-2 1.6-3.5 0-6s1.4-3 .4-5',
    'M12 16c-1.6-2 1.6-3.5 0-6s1.4-3 .4-5',
    'M16.5 16c-1.6-2 1.6-3.5 0-6s1.4-3 .4-5',
  ),
  heater: PLATE + paths('M8 9v5', 'M12 9v5', 'M16 9v5', 'M7 17v2.5', 'M17 17v2.5'),
  heater1:
    rect(4, 9, 16, 10, 2) +
    paths('M8 12v4', 'M12 12v4', 'M16 12v4', 'M9 6c-1-1 1-2 0-3.5', 'M15 6c-1-1 1-2 0-3.5'),
  convector:
    rect(3, 8, 18, 9, 1.5) +
    paths('M6.5 11h11', 'M6.5 14h11', 'M7 17v2.5', 'M17 17v2.5', 'M12 5V3', 'M8 5V4', 'M16 5V4'),
  humidifier: paths(
    'M6 11.5h12v7a2.5 2.5 0 0 1-2.5 2.5h-7A2.5 2.5 0 0 1 6 18.5z',
    'M9 8.5c-1.3-1.5 1.3-2.5 0-5',
    'M15 8.5c-1.3-1.5 1.3-2.5 0-5',
    'M12 14.3c1 1.2 1.5 1.9 1.5 2.5a1.5 1.5 0 0 1-3 0c0-.6 .5-1.3 1.5-2.5z',
  ),
  dryer:
    rect(5, 3, 14, 18, 2) + circle(12, 14, 4) + paths('M8 6.5h.01', 'M11 6.5h5', 'M12 12.5c-1 1 1 2 0 3'),
  'anti-icing': paths(
    'M3 4h18',
    'M5 4v5l1.5 3.5L8 9V4',
    'M10.5 4v7l1.5 4.5l1.5-4.5V4',
    'M16 4v4l1.5 3.5L19 8V4',
    'M6.5 17v1.5',
    'M12 19.5V21',
    'M17.5 16v1.5',
  ),
  co2:
    paths('M8.5 9.5a3 3 0 1 0 0 5', 'M19.5 18h-3l2.6-2.6a1.5 1.5 0 1 0-2.6-1.2') +
    rect(10.5, 8.8, 4.6, 6.4, 2.3),
  voc: paths('M3 9l2.2 6L7.5 9', 'M20.5 10a2.6 2.6 0 1 0 0 4') + rect(9.3, 9, 5, 6, 2.5),
  p2:
    circle(8, 8, 3) +
    circle(16.5, 10.5, 2) +
    circle(10, 16.5, 2) +
    circle(17, 17.5, 1) +
    circle(14.5, 4.5, 0.8) +
    circle(5, 14, 0.8),
  multisensor: paths(
    'M5 13.3V6a2 2 0 0 1 4 0v7.3a4 4 0 1 1-4 0z',
    'M17 4c2 2.3 3 3.7 3 5a3 3 0 0 1-6 0c0-1.3 1-2.7 3-5z',
    'M14 16.5c1-1 2-1 3 0s2 1 3 0',
    'M14 20c1-1 2-1 3 0s2 1 3 0',
  ),
  door_sensor: paths(
    'M3 21h8',
    'M19 21h2',
    'M6 21V5a2 2 0 0 1 2-2h3',
    'M11 3.3l5.5 1.3A2 2 0 0 1 18 6.5V21l-7-1.7z',
    'M14 12.5v.01',
  ),
  motion:
    circle(13, 5, 1.7) + paths('M8 21l2.5-5.5', 'M15.5 21l-1-4.5-3-3 1-5', 'M7.5 12.5l1-3 4-1.5 2.5 3 3 1'),
  leak: paths(DROP, 'M4 21h16'),
  gas_leak: paths(
    'M8 21V11a4 4 0 0 1 8 0v10z',
    'M10.5 7V4h3v3',
    'M12 13.5c1.6 1.6 1.4 3.8 0 4.2c-1.4-.4-1.6-2.6 0-4.2',
    'M18.5 5c1-1 .2-1.8 1.2-2.6',
    'M4.5 5c1-1 .2-1.8 1.2-2.6',
  ),
  kettle: paths(
    'M7.3 8.5h8.2L17 20.5H5.8z',
    'M6.2 17.5C3 16 4.8 11 2.5 9.5',
    'M15.8 11h2.7a2 2 0 0 1 2 2v4.5',
    'M11.4 8.5V6',
  ),
  exhaust_hood: paths('M9.5 4h5v5l5 5.5h-15l5-5.5z', 'M4.5 14.5V18h15v-3.5'),
  dish_washer:
    rect(4, 3, 16, 18, 2) +
    paths(
      'M4 7.5h16',
      'M7 5.3v.01',
      'M10 5.3v.01',
      'M9.5 11c-1.7 1.7-1.7 4.3 0 6',
      'M13 11c-1.7 1.7-1.7 4.3 0 6',
      'M16.5 11c-1.7 1.7-1.7 4.3 0 6',
    ),
  oven:
    rect(4, 3, 16, 18, 2) +
    rect(7, 11, 10, 7, 1) +
    paths('M4 8h16', 'M8 5.5v.01', 'M12 5.5v.01', 'M16 5.5v.01'),
  stove:
    rect(3.5, 3.5, 17, 17, 2) +
    circle(8.5, 8.5, 2) +
    circle(15.5, 8.5, 2) +
    circle(8.5, 15.5, 2) +
    circle(15.5, 15.5, 2),
  squirt: paths(
    'M8.5 21h7',
    'M12 21v-7',
    'M10 14h4',
    'M12 10V8',
    'M12 5V3',
    'M9 10.5L8 8.8',
    'M6.3 6.5L4.8 5.8',
    'M15 10.5l1-1.7',
    'M17.7 6.5l1.5-.7',
    'M3 9.5v1.5',
    'M21 9.5v1.5',
  ),
  'room-balcony': paths(
    'M4 12h16',
    'M4 20h16',
    'M6 12v8',
    'M10 12v8',
    'M14 12v8',
    'M18 12v8',
    'M8 12V6a4 4 0 0 1 8 0v6',
  ),
  'footer-dashboard':
    rect(4, 4, 6.5, 7.5, 1.5) +
    rect(13.5, 4, 6.5, 4.5, 1.5) +
    rect(4, 15, 6.5, 5, 1.5) +
    rect(13.5, 12, 6.5, 8, 1.5),
  'header-intercom1':
    rect(6, 2.5, 12, 19, 2.5) + circle(12, 7.5, 2) + paths('M9.5 12h5', 'M9.5 14.5h5', 'M12 18.3v.01'),
  'connected-local': circle(1, 12, 3.2) + circle(23, 12, 3.2) + paths('M4.2 12h15.6'),
  'not-connected':
    circle(1, 12, 3.2) +
    circle(23, 12, 3.2) +
    paths('M4.2 12h2.3', 'M19.8 12h-2.3', 'M9.7 9.7l4.6 4.6', 'M14.3 9.7l-4.6 4.6'),
  counter_heat:
    rect(4, 4, 16, 16, 8) +
    paths('M9 15c-1.2-1.5 1.2-2.7 0-4.5', 'M12 15c-1.2-1.5 1.2-2.7 0-4.5', 'M15 15c-1.2-1.5 1.2-2.7 0-4.5'),
  faucet: paths(
    'M3 8.5h9.5a6 6 0 0 1 6 6V16h-5v-1.5a1 1 0 0 0-1-1H3',
    'M8.5 8.5V5',
    'M5.5 5h6',
    'M16 19v1.5',
  ),
  counter: rect(4.5, 3, 15, 18, 2.5) + paths('M8 6.8h8', 'M12.7 10.5l-2.5 3.800h3.600l-2.5 3.800'),
  diff: paths('M12 4v10', 'M7 9h10', 'M7 19h10'),
  'diff-up': paths('M12 19.5V4.5', 'M5.5 11l6.5-6.5l6.5 6.5'),
  'diff-down': paths('M12 4.5v15', 'M5.5 13l6.5 6.5l6.5-6.5'),
  'room-dining': paths('M3 5v15', 'M3 14h4v6', 'M21 5v15', 'M21 14h-4v6', 'M7 9.5h10', 'M12 9.5V20'),
  'room-shower': paths(
    'M4 21V7.5a4.5 4.5 0 0 1 9 0V9',
    'M8 13a5 4 0 0 1 10 0z',
    'M9.5 16.5v.5',
    'M13 16.5v.5',
    'M16.5 16.5v.5',
    'M9.5 20.5v.5',
    'M13 20.5v.5',
    'M16.5 20.5v.5',
  ),
  'room-toilet': paths(
    'M5 12V4.5A1.5 1.5 0 0 1 6.5 3H9a1.5 1.5 0 0 1 1.5 1.5V12',
    'M4 12h16a6.5 6.5 0 0 1-6.5 6.5h-2A7.5 7.5 0 0 1 4 12z',
    'M9 18L8 21h8l-1-2.7',
  ),
  speed_12: paths('M8 20V4L3 9', 'M13 8a3.5 3.5 0 0 1 7 0c0 1.1-.5 2-1 2.8L13 20h7'),
  heat: paths('M12 10.5c-1.5 1.7 1.5 3.1 0 5'),
};
