/*
 * Exercises the demo home through its public calls, as a client would, and checks answers,
 * refusals and events. Each test builds its own home with start(), which also subscribes a
 * recorder, and reads the state back through snapshots or requests. Device events are sent in a
 * microtask, so tests that look at them wait for one turn first. A second helper derives from a
 * tile the commands its controls can send, which lets one test try the whole house.
 */
import type { CommandTemplate, DeviceFunction, Room, RoomDevice } from '../../src/core/records/home';
import type { LiveDevice } from '../../src/core/records/live';
import { HubError } from '../contract';
import { FamilyHome, type HomeOptions } from './home';

/**
 * The subscription matters beyond recording: the home collects no device changes while nobody
 * listens. Calls and commands run as the first user, while child is the third.
 */
function start(options?: HomeOptions) {
  const home = new FamilyHome(options);
  const [owner, , child] = home.users;
  const events: [string, unknown][] = [];
  home.subscribe((event, payload) => events.push([event, payload]));
  const call = (method: string, path: string, body?: unknown) => home.request(method, path, body, owner);
  // Leaving out the value sends undefined; another path is given only to provoke the refusal for a
  // wrong one.
  const send = (ident: string, command: string, value?: unknown, path = 'device') =>
    home.command({ path, data: { command, ident, value } }, owner);
  // Takes a new snapshot at each call, so it shows the state after the latest command. An unknown
  // ident fails the test with a TypeError.
  const status = (ident: string) =>
    (home.snapshot('device') as LiveDevice[]).find((device) => device.ident === ident)!.status!;
  const tree = () => call('get', '/api/v2/zones/devices') as Room[];
  const tiles = () => tree().flatMap((room) => room.devices);
  return { home, owner, child, events, call, send, status, tree, tiles };
}

/**
 * Turns a throw into a return value, so that a test can compare codes and messages, with null
 * meaning accepted. The cast checks nothing: an error of another kind comes back too.
 */
const refusal = (work: () => unknown): HubError | null => {
  try {
    work();
    return null;
  } catch (error) {
    return error as HubError;
  }
};

/** Every command that a client could send from a tile, filled in as clients do. */
function commandsOf(tile: RoomDevice): { path: string; data: Record<string, unknown> }[] {
  // Replaces the placeholders of a template, which are strings that begin with a colon. With the
  // value 50, { command: 'set_brightness', ident: ':ident', value: ':value' } gets the tile's
  // ident and 50.
  const fill = (template: CommandTemplate, value: unknown, pressed?: Record<string, unknown>) => {
    const data = Object.fromEntries(
      Object.entries(template).map(([key, item]) => {
        if (typeof item !== 'string' || !item.startsWith(':')) return [key, item];
        // A pressed button fills every placeholder from its own fields, so ":ident" would become
        // undefined here. Such templates rely on device() having put the real ident in place of
        // SELF.
        if (pressed) return [key, pressed[item.slice(1)]];
        return [key, item === ':ident' ? tile.ident : value];
      }),
    );
    return { path: tile.path!, data };
  };
  // Picks the values worth trying: each button's value, or else the two ends of the range, where a
  // wrong bound would be refused first.
  const values = ({ view, buttons, valueMin, valueMax }: DeviceFunction): unknown[] => {
    if (view === 'rgb') return [{ red: 1, green: 2, blue: 3 }];
    // What tells no bounds is taken for the scale of white light.
    return buttons ? buttons.map((button) => button.value) : [valueMin ?? 1000, valueMax ?? 10_000];
  };
  // A function offers its commands in one of three shapes, tried in this order: a plain list of
  // names, groups of buttons with up to three commands each, or a template that takes values. Only
  // the last adds the command for switching off.
  const ofFunction = (func: DeviceFunction) => {
    const template = func.data;
    if (!template) return [];
    const commands = func['commands'] as string[] | undefined;
    if (commands) return commands.map((item) => fill(template, null, { commands: item }));
    const groups = func['container'] as { buttons: Record<string, string>[] }[] | undefined;
    const off = func.offPowerCommand ? [{ command: func.offPowerCommand, ident: ':ident', value: true }] : [];
    return groups
      ? groups
          .flatMap((group) => group.buttons)
          .flatMap(({ command, command_active, command_inactive }) => [
            command,
            command_active,
            command_inactive,
          ])
          .filter(Boolean)
          .map((command) => fill(template, null, { command }))
      : [...values(func).map((value) => fill(template, value)), ...off.map((item) => fill(item, true))];
  };
  // With more than two buttons the tile sends the value of each; otherwise it toggles between its
  // on and off values. Icon commands, lists of commands with paths of their own and functions come
  // on top.
  return [
    ...(tile.data && !tile.modelIconSwitch
      ? (tile.buttons && tile.buttons.length > 2
          ? tile.buttons.map(({ value }) => value)
          : [tile.valueOn, tile.valueOff]
        ).map((value) => fill(tile.data!, value))
      : []),
    ...[tile.dataIconOn, tile.dataIconOff].filter((item) => !!item).map((item) => fill(item, null)),
    ...[...(tile.datasOn ?? []), ...(tile.datasOff ?? [])].map((item) => ({
      ...fill(item.data, null),
      path: item.path!,
    })),
    ...(tile.functions ?? []).flatMap(ofFunction),
  ];
}

describe('The family home', () => {
  it('takes every command that its own tiles offer, but for the devices that are out of order', () => {
    const { home, owner, tiles } = start();
    // Many commands of one device may fail in the same way, and the set keeps each pair of ident
    // and code once, in the order of the tiles.
    const refused = new Set<string>();
    for (const command of tiles().flatMap(commandsOf)) {
      const error = refusal(() => home.command(command as Parameters<typeof home.command>[0], owner));
      if (error) refused.add(`${command.data['ident']}: ${error.code}`);
    }
    // obey() checks the command's name and value before the connection and the refusal. These
    // codes therefore also show that the offered commands and values were valid, even for the
    // devices that are out of order.
    expect([...refused]).toEqual([
      'living_speaker: DEVICE_OFFLINE',
      'living_player: DEVICE_REFUSED',
      'terrace_lamp: DEVICE_OFFLINE',
    ]);
  });

  it('has a live value for every model that its tiles name', () => {
    const { status, tiles } = start();
    // The tile is searched as JSON text, so model paths are found at any depth. The pattern skips
    // paths preceded by a dollar sign and takes the ident that directly follows a path, if there
    // is one, in place of the tile's own.
    const missing = tiles().flatMap(({ ident, ...tile }) => {
      // Dashboards name the device beside the model, and that of a title on the item.
      const models = JSON.stringify(tile).matchAll(
        /(?<!\$)device\.:ident\.status\.(\w+)(?:","ident":"(\w+))?/g,
      );
      // Only the presence of the field counts, so a value of null, false or 0 is not reported as
      // missing.
      return [...models]
        .filter(([, field, other]) => !(field in status(other ?? ident)))
        .map(([path]) => path);
    });
    expect(missing).toEqual([]);
  });

  it('reports a command after its answer, with all that follows from it', async () => {
    const { events, send, status } = start();
    send('living_chandelier', 'set_brightness', 50);
    send('living_chandelier', 'power', false);
    expect(status('living_chandelier')).toMatchObject({ power: false, brightness: 50, power_load: 0 });
    // Both commands have been answered by now, but the device event still waits in the microtask
    // queue.
    expect(events.filter(([event]) => event === 'device')).toEqual([]);
    await Promise.resolve();
    // One event carries both commands. The load of 0 was sent by nobody: it follows from the lamp
    // being off.
    expect(events.filter(([event]) => event === 'device')).toEqual([
      ['device', [{ ident: 'living_chandelier', status: { brightness: 50, power: false, power_load: 0 } }]],
    ]);
  });

  it('tells in pieces what has changed, and another hour of the forecast whole', async () => {
    const { home, events, send } = start();
    // Emptying the list at each call makes the next one see only newer events.
    const told = async () => {
      await Promise.resolve();
      const [, list] = events.splice(0).find(([event]) => event === 'device')!;
      return (list as LiveDevice[])[0].status!;
    };
    // Only blue differs from the strip's colour before, so red and green are left out of the
    // event.
    send('living_strip', 'set_rgb', { red: 124, green: 182, blue: 0 });
    expect((await told())['rgb']).toEqual({ blue: 0 });
    // Three hours later the first forecast record has another date. piece() treats that as a
    // different record and sends it whole, not just its changed fields.
    home.passHours(3);
    const [first] = (await told())['forecast'] as Record<string, unknown>[];
    expect(Object.keys(first)).toEqual(expect.arrayContaining(['date', 'icon']));
  });

  // The rows cover the checks one by one: device, command, value, path and the device's own
  // refusal. "toString" is there because a plain lookup would find it on every object's prototype.
  it.each([
    ['nobody', 'power', true, 'device', 'There is no device "nobody"'],
    ['hall_light', 'explode', true, 'device', 'hall_light does not know the command "explode"'],
    ['hall_light', 'toString', true, 'device', 'hall_light does not know the command "toString"'],
    ['hall_light', 'power', 1, 'device', 'hall_light, power: the value must be true or false, got 1'],
    [
      'living_chandelier',
      'set_brightness',
      101,
      'device',
      'living_chandelier, set_brightness: the value must be a number from 0 to 100, got 101',
    ],
    ['hall_light', 'power', true, 'lock', 'hall_light takes no commands on "lock" but on "device"'],
    ['living_player', 'power', true, 'device', 'The record player does not answer: its lid is open'],
  ])('refuses %s %s %s on %s', (ident, command, value, path, message) => {
    // The messages are compared word for word, so the language is fixed rather than left to the
    // default.
    const { send } = start({ language: 'en' });
    expect(refusal(() => send(ident, command, value, path))?.message).toBe(message);
  });

  it('keeps what clients change: rooms, their order, devices', () => {
    const { call, tree } = start();
    const room = call('post', '/api/v2/zones', { is_parent: false, parent_id: 2, name: 'Сауна' }) as Room;
    call('post', '/api/v2/zones/position', { items: { [room.id]: 0, 16: 1 } });
    expect(tree().find(({ id }) => id === room.id)).toMatchObject({
      title: 'Сауна',
      parent_id: 2,
      position: 0,
    });

    call('post', '/api/v3/devices', {
      driver_id: 1,
      ident: 'new',
      name: 'Лампа',
      zone_id: room.id,
      params: {},
    });
    // The first question about a new device brings all rooms, marked as a full snapshot, while a
    // device known from the start brings only its own room.
    const reply = call('get', '/api/v2/zones/devices?ident=new') as Room[];
    expect(reply.length, 'a new device comes with the whole tree').toBe(tree().length);
    expect(reply[0].full_snapshot).toBe(true);
    expect((call('get', '/api/v2/zones/devices?ident=hall_lock') as Room[]).length).toBe(1);
  });

  it.each([
    ['Включи свет на кухне', 'Включаю: Остров, Фартук', 'on'],
    ['turn off the chandelier', 'Off: Chandelier', 'off'],
    ['close the bedroom curtains', 'Closing: Curtains', 'done'],
    ['покажи террасу', 'Камера на террасе', 'done'],
    ['какая погода завтра', 'Я не поняла', 'unknown'],
  ])('understands "%s"', (sentence, message, say) => {
    // The home speaks Russian by default, yet English sentences get English answers: the reply
    // follows the sentence. Each row has a fresh home, so no earlier command affects it.
    expect(start().home.hear(sentence)).toMatchObject({ message, say });
  });

  it('sets an alarm only when the next words agree', () => {
    const { home } = start({ language: 'en' });
    const say = (sentence: string) => home.hear(sentence).message;
    expect(say('wake me at 6:30')).toBe('Shall I set an alarm for 06:30?');
    // Any sentence other than consent drops the open question, and this one is not carried out as
    // a command either.
    expect(say('turn on the light')).toBe('All right, I will not');
    expect([say('разбуди меня в 8'), say('Да, пожалуйста')]).toEqual([
      'Поставить будильник на 08:00?',
      'Будильник поставлен на 08:00',
    ]);
  });

  it('knows only the calls of its version, and lets only those change it who may', () => {
    const { home, child, call } = start({ version: '1.1.200' });
    expect(refusal(() => call('get', '/api/v3/devices/list'))?.statusCode).toBe(404);
    // The same home is given a newer version, which shows that the version is looked up at each
    // call and not when the routes are built.
    home.version = '1.1.256';
    expect(refusal(() => call('get', '/api/v3/devices/list'))).toBeNull();
    expect(refusal(() => home.request('delete', '/api/v2/zones/15', null, child))?.statusCode).toBe(403);
  });

  it('lives only once started, and the same seed lives the same life', () => {
    // Fake timers also fix Date.now(), which the drift and the weather depend on.
    vi.useFakeTimers({ now: new Date(2026, 10, 12, 21, 48) });
    const lives = [3, 3, 4].map((seed) => {
      const { home, status } = start({ seed });
      const asleep = JSON.stringify(home.snapshot('device'));
      vi.advanceTimersByTime(5000);
      // Five seconds pass without a change, because the constructor starts no interval.
      expect(JSON.stringify(home.snapshot('device'))).toBe(asleep);
      home.start();
      vi.advanceTimersByTime(120_000);
      home.stop();
      // Puts the clock back so that the next life begins at the same moment; otherwise equal seeds
      // would still drift from different times.
      vi.setSystemTime(new Date(2026, 10, 12, 21, 48));
      return JSON.stringify(status('kitchen_air'));
    });
    vi.useRealTimers();
    expect(lives[0]).toBe(lives[1]);
    expect(lives[0]).not.toBe(lives[2]);
  });
});
