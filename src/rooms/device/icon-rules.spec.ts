/*
 * Checks the two rules for small icons, the shortened title and the second icon, as plain
 * functions on hand-built records. The helpers fill in few fields, so a rule that comes to read
 * another one needs it added here.
 */
import type { DeviceFunction, Room, RoomDevice } from '../../core/records/home';
import { shortLabel, subIcon } from './icon-rules';

const device = (title: string, more: Partial<RoomDevice> = {}): RoomDevice => ({
  device_id: 1,
  ident: 'd',
  title,
  icon: 'light',
  ...more,
});

describe('the labels of small device icons', () => {
  it.each([
    ['Hall lamp', 'HL'],
    ['Hall (night) light', 'HNL'],
    ['Hall - light', 'H-L'],
    ['One two three four', 'OTT'],
  ])('shortens "%s" to "%s"', (title, label) => {
    // The second device has the same icon, as a device without a peer gets no label. In "Hall -
    // light" the lone dash is stripped to nothing and falls back to its last character.
    const room = { devices: [device(title), device('Other')] } as Room;
    expect(shortLabel(room.devices[0], room)).toBe(label);
  });

  it('needs none for a device that is alone of its kind', () => {
    // Hidden devices are not counted, which leaves one.
    const room = { devices: [device('Lamp'), device('Hidden', { hide_icon: true })] } as Room;
    expect(shortLabel(room.devices[0], room)).toBe('');
  });
});

describe('the second icon', () => {
  const func = (fields: Partial<DeviceFunction>) => fields as DeviceFunction;

  it('shows the speed of a fan and the mode of an air conditioner', () => {
    const buttons = [{ value: 'cool', icon: 'cooling' }];
    const ac = (value: string) =>
      device('AC', { icon: 'ac_unit', functions: [func({ type: 'mode', value, buttons })] });
    expect(subIcon(device('Fan', { icon: 'fan', functions: [func({ type: 'speed', value: 0 })] }))).toBe(
      'speed_0',
    );
    // No button has the value "dry", so the result is null.
    expect([ac('cool'), ac('dry')].map(subIcon)).toEqual(['cooling', null]);
  });
});
