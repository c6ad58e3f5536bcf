/*
 * Builds the plain object that describes the upstairs dashboard. Each tile is defined once under a
 * short name, and the plan strings refer to tiles by these names, so one set of tiles serves the
 * main plan and both narrower arrangements. Nothing is kept between calls: each call makes new
 * objects.
 */
import { text } from '../text';
import { arrangement, panel, placed, plan } from './plan';

/** Bedroom, nursery, and who is at the door: beside each other, in pairs, or one under the other. */
export function upstairsDashboard() {
  // The keys are the names used in the plan strings below, so renaming one means changing it in
  // all three plans.
  const items = {
    weather: { type: 'weather', title: text('Погода', 'Weather') },
    nursery: {
      type: 'camera',
      ident: ['nursery_camera', 'hall_camera', 'garage_camera'],
      options: 'titlepos=topright',
      title: text('Детская и вход', 'Nursery and entrance'),
    },
    lamp: {
      type: 'dimmer2',
      ident: 'nursery_night_light',
      options: 'expandable noheader',
      title: text('Детская', 'Nursery'),
    },
    night: {
      type: 'dimmer2',
      ident: 'bedroom_night_light',
      options: 'expandable noheader',
      title: text('Спальня', 'Bedroom'),
    },
    modes: {
      type: 'mode',
      ident: 'home_mode',
      options: 'wrap width=44% height=68px',
      title: text('Режим', 'Mode'),
    },
    curtains: {
      type: 'curtains',
      ident: 'nursery_curtains',
      title: text('Шторы в детской', 'Nursery curtains'),
    },
    cameras: { type: 'camera', ident: ['gate_camera', 'garage_camera', 'hall_camera'], options: 'scroll-x' },
    light: { type: 'dimmer', ident: 'nursery_light' },
    sconce: { type: 'dimmer2', ident: 'bedroom_sconce' },
    readings: { type: 'climate', ident: 'nursery_air' },
  };
  // The widths in each row add up to the column count of its plan: 7 + 11 + 3 + 3 = 24 in the
  // first row here, 4 in the narrowest arrangement and 5 + 7 = 12 in the middle one. Keep these
  // sums when a tile is resized. A name repeated in successive rows, such as nursery, keeps the
  // same width in each.
  return {
    key: 'upstairs',
    title: text('Наверху', 'Upstairs'),
    description: text('Спальня, детская и камеры', 'Bedroom, nursery and cameras'),
    options: 'icon=stairs-3 autoselect=false',
    ...panel(24),
    items: placed(
      plan(
        '4 weather:7 nursery:11 lamp:3 night:3',
        '2 modes:7 nursery:11 curtains:6',
        '2 modes:7 cameras:11 light:2 sconce:4',
        '4 readings:7 cameras:11 light:2 sconce:4',
      ),
      items,
    ),
    layouts: [
      arrangement(
        4,
        { maxViewportWidth: 599 },
        plan(
          '1 weather:4',
          '1 nursery:4',
          '1 lamp:2 night:2',
          '1 modes:4',
          '1 curtains:4',
          '1 cameras:4',
          '1 light:2 sconce:2',
          '1 readings:4',
        ),
      ),
      arrangement(
        12,
        { maxViewportWidth: 1199 },
        plan(
          '1 weather:5 nursery:7',
          '1 lamp:3 night:2 nursery:7',
          '1 modes:5 cameras:7',
          '1 curtains:5 cameras:7',
          '1 readings:6 light:2 sconce:4',
        ),
      ),
    ],
  };
}
