/*
 * Checks by tables how devices and their functions are sorted, with near misses beside the
 * matches: another letter case, or the text 'true' for the boolean.
 */
import { deviceViewKind, isMediaFunction, isMediaPlayerDevice } from './device-kinds';

/**
 * The cast lets a function carry only the fields that the rules read.
 */
const func = (view: string, type: string, infoType?: string) => ({ view, type, infoType }) as never;

describe('kinds of devices', () => {
  it.each([
    [{ device_view: 'thermostat' }, 'thermostat'],
    [{ ident: 'virtual_thermostat_ex_1' }, 'thermostat'],
    [{ device_view: 'Thermostat' }, 'legacy'],
    [null, 'legacy'],
  ])('%j is a %s', (device, kind) => expect(deviceViewKind(device as never)).toBe(kind));

  // `volume_2` counts as volume, `volume_main` does not, since only digits may follow the
  // underscore.
  it.each([
    [{ player_view: 'apple-tv' }, true],
    [{ multimedia: true, functions: [func('slider', 'volume_2')] }, true],
    [{ multimedia: true, functions: [func('slider', 'volume_main'), func('switcher', 'power')] }, false],
    [{ multimedia: 'true', functions: [func('select', 'app')] }, false],
    [undefined, false],
  ])('%j is a player: %s', (device, is) => expect(isMediaPlayerDevice(device as never)).toBe(is));

  it.each([
    [func('image', 'cover'), true],
    [func('image', 'snapshot'), false],
    [func('slider', 'position', 'seconds'), true],
  ])('%j belongs to the player: %s', (item, is) => expect(isMediaFunction(item)).toBe(is));
});
