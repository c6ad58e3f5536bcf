/*
 * Covers the mending of hub data before anything is built on it: rooms, the owner's pages, device
 * news, the summary and sensor readings. Damaged replies go through the function for their kind,
 * and the outcome is compared as a whole. The mending writes into its input, so sound data must
 * come back as the same objects, while wrong fields are emptied or converted and entries that are
 * no records are dropped, except where their place counts.
 */
import {
  soundCustomData,
  soundCustomSettings,
  soundDevices,
  soundRooms,
  soundSensors,
  soundSummary,
} from './intake';

const parse = (text: string): unknown => JSON.parse(text);

describe('What the hub sends', () => {
  it('is the same objects when nothing is wrong with it', () => {
    const lamp = {
      device_id: 1,
      ident: 'lamp',
      title: 'Lamp',
      functions: [{ type: 'power', view: 'switcher' }],
    };
    const reply = [{ id: 1, title: 'Hall', devices: [lamp] }];
    // Taken beforehand, since mending writes into the reply itself: the identity check below would
    // pass even if a field had been changed.
    const copy = structuredClone(reply);
    expect(soundRooms(reply)).toBe(reply);
    expect(reply).toEqual(copy);
    expect(reply[0].devices[0]).toBe(lamp);
  });

  it('loses damaged records and fields, and keeps all others', () => {
    const reply = parse(`[null, "x", { "id": 1, "title": null, "devices": [
      7,
      { "device_id": 1, "ident": "lamp", "title": 5, "icon": {}, "functions": "none", "data": [],
        "dashboard": { "header_items": [null], "items": [null, { "type": "status_grid", "rows": [null, {}] }] } },
      { "device_id": 2, "ident": "curtain", "title": "Curtain", "model": true, "functions": [
        null,
        { "type": "info", "view": "info", "types": ["a", "b"], "models": [null, "device.x"], "titles": null, "container": {} }
      ] }
    ] }]`);
    // The numeric title 5 turns into text, while the null title becomes empty text because names
    // are shown. Null widgets become empty objects to keep their places, but null rows are
    // dropped. Keys set to undefined, such as functions and container, count as absent for
    // toEqual.
    expect(soundRooms(reply)).toEqual([
      {
        id: 1,
        title: '',
        devices: [
          {
            device_id: 1,
            ident: 'lamp',
            title: '5',
            icon: null,
            data: null,
            dashboard: { header_items: [], items: [{}, { type: 'status_grid', rows: [{}] }] },
          },
          {
            device_id: 2,
            ident: 'curtain',
            title: 'Curtain',
            model: null,
            functions: [{ type: 'info', view: 'info', types: ['a', 'b'], models: [null, 'device.x'] }],
          },
        ],
      },
    ]);
    for (const none of [null, undefined, {}, 'x']) expect(soundRooms(none)).toEqual([]);
  });

  it('has no empty lists where it had none: a tap would send nothing, a switch would have no buttons', () => {
    const lamp = { datasOn: null, datasOff: null, functions: [{ buttons: null, models: null }] };
    const [{ devices }] = soundRooms([{ id: 1, devices: [lamp] }]);
    expect(devices).toEqual([{ functions: [{}] }]);
  });

  it('leaves the owner’s lists what can be shown', () => {
    const data = parse('{ "pages": 2, "categories": [null, { "id": 1, "items": [null, { "id": 2 }] }] }');
    expect(soundCustomData(data)).toEqual({ pages: 2, categories: [{ id: 1, items: [{ id: 2 }] }] });
    expect(soundCustomSettings([{ fields: [null, { id: 'text' }] }])).toEqual([{ fields: [{ id: 'text' }] }]);
  });

  it('changes the live state only where it makes sense', () => {
    const news = parse(
      '[null, { "status": {} }, { "ident": "a", "status": null }, { "ident": 5, "status": {} }]',
    );
    expect(soundDevices(news)).toEqual([{ ident: 'a' }, { ident: '5', status: {} }]);
    // The list of values is not optional there, so null gives an empty one; weather is, so 1
    // becomes undefined.
    expect(soundSummary(parse('{ "info": [true, { "id": 1, "values": null }], "weather": 1 }'))).toEqual({
      info: [{ id: 1, values: [] }],
    });
    expect(soundSensors(parse('{ "items": [null, { "id": 1 }] }'))).toEqual({
      measures: {},
      items: [{ id: 1, values: [] }],
    });
    expect([soundSummary(null), soundSensors([])]).toEqual([null, null]);
  });
});
