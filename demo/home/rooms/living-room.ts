/*
 * Builds the living room as a plain object, without `room`: its title is in Russian only, and its
 * one chandelier carries a fixed id, 101.
 */
import { device } from '../device';
import { text } from '../text';
import { power } from '../traits/basics';
import { brightness, load } from '../traits/light';

export const livingRoom = () => ({
  id: 15,
  floor: 1,
  title: 'Гостиная',
  params: {},
  devices: [
    device(
      {
        id: 101,
        ident: 'living_chandelier',
        name: text('Люстра', 'Chandelier'),
        icon: 'chandelier',
        driver: 'Dali',
      },
      power(true),
      brightness(80),
      load(52),
    ),
  ],
});
