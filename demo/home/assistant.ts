/*
 * Turns a sentence into orders for the house by matching patterns, and tells in both languages
 * what came of it. hear() has answer() take the first pattern that fits; that branch finds devices
 * by room and name and acts on them through HomeParts. Then hear() notes the sentence in the
 * journal, even one that was not understood. The only state kept between sentences is an open
 * alarm question, which makes the next sentence count as its answer.
 */
import { HubError, type Heard } from '../contract';
import type { DemoDevice } from './device';
import { KIND } from './journal-entry';
import type { HomeParts } from './parts';
import { speak, text, type Language } from './text';

/**
 * \b knows only Latin letters, so the Russian words go without it and match inside longer words
 * too.
 */
const ON = /включи|зажги|\bon\b/;
const OFF = /выключи|погаси|\boff\b/;
const OPEN = /открой|подними|\bopen\b/;
const CLOSE = /закрой|опусти|\bclose\b/;
const LIGHT = /свет|\blights?\b/;
const CURTAINS = /штор|занавеск|\bcurtains?\b/;
const SHOW = /покажи|\bshow\b/;
const HIDE = /убери камеру|\bhide\b/;
const ALARM = /будильник|разбуди|\balarm\b|\bwake me\b/;
/**
 * The lookahead does for Cyrillic what \b cannot: "да, давай" agrees, "дача" does not.
 */
const YES = /^(да|давай|yes|sure)(?!\p{L})/u;

const BEDSIDE = 'kitchen_station';
/** Milliseconds. */
const ANSWER_LIMIT = 20_000;

type Answer = Pick<Heard, 'say' | 'message'> & Partial<Heard>;

/** Understands a handful of sentences about this house, in both languages. */
export class Assistant {
  private question?: { until: number; time: string };

  constructor(private readonly parts: HomeParts) {}

  hear(sentence: string): Heard {
    const words = sentence.toLowerCase();
    const language: Language = /[а-яё]/.test(words) ? 'ru' : 'en';
    const answer = this.answer(words);
    this.parts.journal.add({
      kind: KIND.voice,
      state: answer.say === 'unknown' ? 'command_error' : 'command',
      payload: { text_normalized: sentence },
    });
    this.parts.emit('events', { is_readable: false });
    return speak({ language, devices: [], ...answer }, language);
  }

  private answer(words: string): Answer {
    const { question } = this;
    // A question is good for one sentence. Within its 20 seconds whatever does not begin with a
    // yes declines it, even an order such as "turn on the light"; after that the sentence is taken
    // as usual.
    this.question = undefined;
    if (question && Date.now() < question.until) return this.setAlarm(YES.test(words), question.time);
    if (ALARM.test(words)) return this.ask(words);
    if (HIDE.test(words))
      return { say: 'done', message: text('Камера закрыта', 'Camera closed'), camera: null };
    if (SHOW.test(words)) return this.show(words);
    if (CURTAINS.test(words) && (OPEN.test(words) || CLOSE.test(words))) {
      const isOpen = OPEN.test(words);
      const curtains = this.named(words, (device) => 'move' in device.commands, true);
      const message = isOpen ? text('Открываю', 'Opening') : text('Закрываю', 'Closing');
      return this.order(curtains, 'move', isOpen ? 2 : 1, { say: 'done', message });
    }
    // Comes before ON because a sentence can hold both words: "turn off the lamp on the desk".
    if (OFF.test(words)) {
      return this.order(this.switches(words), 'power', false, {
        say: 'off',
        message: text('Выключаю', 'Off'),
      });
    }
    if (ON.test(words)) {
      return this.order(this.switches(words), 'power', true, { say: 'on', message: text('Включаю', 'On') });
    }
    return NOT_UNDERSTOOD;
  }

  /**
   * Devices that refuse with a HubError are left out of the reply and the others still act; any
   * other error goes up to the caller. An empty list counts as not understood, nothing but
   * refusals as failed.
   */
  private order(devices: DemoDevice[], command: string, value: unknown, { say, message }: Answer): Answer {
    if (!devices.length) return NOT_UNDERSTOOD;
    const done = devices.filter(({ ident }) => {
      try {
        this.parts.act(ident, command, value);
        return true;
      } catch (error) {
        if (error instanceof HubError) return false;
        throw error;
      }
    });
    if (!done.length) return { say: 'failed', message: text('Не получилось', 'That did not work') };
    const names = (language: Language) => done.map(({ name }) => speak(name, language)).join(', ');
    return {
      say,
      message: text(`${speak(message, 'ru')}: ${names('ru')}`, `${speak(message, 'en')}: ${names('en')}`),
      devices: done.map(({ ident, name }) => ({ ident, name })),
    };
  }

  /** By any word of its name, or by its room. */
  private show(words: string): Answer {
    const { zones, devices } = this.parts.house;
    const cameras = devices.filter(({ traits }) => traits.some((trait) => trait.shows));
    const place = ({ name }: DemoDevice) => name.toLowerCase().replace(/камера|camera/g, '');
    // Words of four or more letters in the name are cut to their first four, so that endings do
    // not matter: "garage" is looked for as "gara". Only when no name fits does the room decide.
    const camera =
      cameras.find((item) =>
        place(item)
          .match(/\p{L}{4,}/gu)
          ?.some((word) => words.includes(word.slice(0, 4))),
      ) ?? cameras.find(({ zone }) => zones.some(({ id, label }) => id === zone && isNamed(words, label)));
    return camera ? { say: 'done', message: camera.name, camera: camera.ident } : NOT_UNDERSTOOD;
  }

  private ask(words: string): Answer {
    // "Wake me at 7:30" gives 07:30, "at 8" gives 08:00, and a sentence without a number gives
    // 07:00.
    const [, hour = '7', minute = '00'] = /(\d{1,2})(?:[:. ](\d\d))?/.exec(words) ?? [];
    const time = `${hour.padStart(2, '0')}:${minute}`;
    const until = Date.now() + ANSWER_LIMIT;
    this.question = { until, time };
    return {
      say: 'ask',
      message: text(`Поставить будильник на ${time}?`, `Shall I set an alarm for ${time}?`),
      question: { options: [text('да', 'yes'), text('нет', 'no')], until },
    };
  }

  private setAlarm(isWanted: boolean, time: string): Answer {
    if (!isWanted) return { say: 'fine', message: text('Хорошо, не буду', 'All right, I will not') };
    this.parts.act(BEDSIDE, 'alarm_create', JSON.stringify({ time }));
    return { say: 'done', message: text(`Будильник поставлен на ${time}`, `The alarm is set for ${time}`) };
  }

  /** "The light" is every lamp of the room; anything else is called by its name. */
  private switches(words: string): DemoDevice[] {
    const isLamp = ({ driver, icon }: DemoDevice) => driver.endsWith('.light') || icon === 'light';
    return this.named(
      words,
      (device) => 'power' in device.commands && (!LIGHT.test(words) || isLamp(device)),
      LIGHT.test(words),
    );
  }

  /** In the rooms that are named, else anywhere. */
  private named(
    words: string,
    fits: (device: DemoDevice) => boolean | undefined,
    areAllMeant: boolean,
  ): DemoDevice[] {
    const { zones, devices } = this.parts.house;
    // Parent zones do not count as rooms. When this stays empty, devices of the whole house are
    // considered.
    const rooms = zones.filter((zone) => !zone.is_parent && isNamed(words, zone.label)).map(({ id }) => id);
    const here = devices.filter(
      (device) => fits(device) && (!rooms.length || rooms.includes(device.zone ?? 0)),
    );
    const called = here.filter(({ name }) => isNamed(words, name));
    // A device called by its name wins over the others in the room. Without such a name, "turn off
    // the light" reaches all lamps found, while "turn off" with an unknown name gives an empty
    // list, which order() answers with "unknown".
    return called.length || !areAllMeant ? called : here;
  }
}

const NOT_UNDERSTOOD: Answer = { say: 'unknown', message: text('Я не поняла', 'I did not understand') };

/** Russian names change their endings. */
function isNamed(words: string, name: string): boolean {
  // Drops up to three last letters but keeps at least four: "гостиная" becomes "гости", which is
  // also in "гостиной". The English name has to occur whole.
  const russian = speak(name, 'ru').toLowerCase();
  const stem = russian.slice(0, Math.max(4, russian.length - 3));
  return words.includes(stem) || words.includes(speak(name, 'en').toLowerCase());
}
