import { HubError } from '../contract';
import { CAPTCHAS } from './captchas';
import { text } from './text';

type Fields = Record<string, unknown>;

/** What a driver is asked while its device is set up. */
export interface Question {
  value: unknown;
  /** The form: settings under "params", all else beside them. */
  data: Fields;
  params: Fields;
}

/** What it answers: see the keys that steer the wizard of the interface; all others are values for the form. */
type Answer = (question: Question) => Fields;

const LAMPS = ['kitchen', 'island', 'hall', 'stairs', 'bath', 'study', 'gallery', 'porch', 'attic', 'cellar'];

/** What hangs on the bridge, as it names them. */
export const BEHIND_BRIDGE = LAMPS.map((place, index) => ({
  id: `dali_${index + 1}`,
  name: text(`Светильник ${index + 1}`, `Lamp ${index + 1} (${place})`),
}));

const found: Answer = ({ data }) => ({
  devices: BEHIND_BRIDGE.map((lamp) => ({ ...lamp, zone_id: data[lamp.id] ?? null })),
});

const confirm: Answer = ({ value, params }) => {
  const [first, second] = Object.keys(CAPTCHAS);
  if (String(value).toLowerCase() === first.toLowerCase() || value === second) return { continue: true };
  const name = { ru: 'Буквы не те. Попробуйте с новой картинкой.', en: 'Other letters. Try this picture.' };
  return { wizard_error: name, wizard_image: CAPTCHAS[second], account: params['account'] };
};

/** By the class of the driver, and by the command. */
export const TALKS: Record<string, Record<string, Answer>> = {
  'wifi.kettle': {
    'check-code': ({ value }) => {
      if (/^\d{4}$/.test(String(value))) return { continue: true };
      return { wizard_error: { ru: 'В коде четыре цифры.', en: 'The code has four digits.' } };
    },
  },
  'wifi.vacuum': {
    login: ({ params }) => {
      if (params['password'] === 'demo') {
        return { wizard_image: CAPTCHAS['R7kN4'], continue: true, model: 'Nord V7', force: true };
      }
      return {
        wizard_error: {
          ru: 'Неверный пароль. Здесь подходит «demo».',
          en: 'Wrong password. Here it is “demo”.',
        },
        clear_fields: ['password'],
      };
    },
    confirm,
    locate: () => ({ model: 'Nord V7' }),
    reset: () => {
      throw new HubError(text('Пылесос занят уборкой', 'The vacuum cleaner is busy'), 'DEVICE_BUSY');
    },
  },
  'dali.bridge': {
    // Once each lamp has been given a place, or has been left without one.
    search: (question) => (BEHIND_BRIDGE[0].id in question.data ? { continue: true } : found(question)),
    'get-sub-devices': found,
  },
};

/** The settings that follow from the choices made so far. */
export function preview(driver: string, params: Fields, sensors: { id: string; title: string }[]): Fields[] {
  if (driver !== 'virtual.thermostat') return [];
  const sensor = {
    key: 'sensor',
    name: text('Датчик температуры', 'Temperature sensor'),
    type: 'select',
    driver_types: [3],
    items: sensors,
    settingsTab: 'control',
  };
  const heating = [
    { key: 'hysteresis', name: text('Гистерезис, °C', 'Hysteresis, °C'), type: 'text', defaultValue: '0.3' },
    {
      key: 'valve_exercise',
      name: text('Разминать клапаны летом', 'Exercise the valves in summer'),
      type: 'checkbox',
    },
  ];
  const cooling = [
    {
      key: 'pause',
      name: text('Пауза компрессора, мин', 'Compressor pause, min'),
      type: 'text',
      number: true,
      defaultValue: '5',
    },
  ];
  const mode = params['mode'];
  return [sensor, ...(mode === 'cooling' ? [] : heating), ...(mode === 'heating' ? [] : cooling)].map(
    (setting) => ({ settingsTab: 'control', ...setting }),
  );
}
