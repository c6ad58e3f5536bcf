/*
 * Drives the pages, the tunnel and the hub calls over a fake line, with random but repeatable
 * steps. One call of start builds such a world and returns the moves of a user; the walk draws a
 * record, a new name and a trouble for each step and notes in wanted which names that record may
 * end up with. At the end hub.records is held against wanted. Timers are fake, so time passes only
 * when settle moves the clock.
 */
import type { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { HubCalls } from '../core/link/hub-calls';
import { RequestTunnel } from '../core/link/request-tunnel';
import type { TunnelRequest } from '../core/records/hub';
import { UiService } from '../core/ui/ui.service';
import { actionsPayload, lampRule, scriptsPayload } from '../testing/automation';
import { Dice } from '../testing/dice';
import { fakeHub } from '../testing/fake-hub';
import { ActionsComponent } from './actions/actions.component';
import type { AutomationRule } from './actions/model/automation-rule';
import { ScriptsComponent } from './scripts/scripts.component';
import type { Script } from './scripts/scripts-model';

/*
 * People make, change and leave rules and scenes while the line, the hub and somebody else come between. At the end the
 * hub holds what they have decided, once.
 */

interface Stored {
  id: number;
  name: string;
}

/** What becomes of a save. "mute": done, but nobody hears of it; "deaf": it never arrives. */
const TROUBLES = ['none', 'slow', 'refused', 'mute', 'deaf', 'off'] as const;
type Trouble = (typeof TROUBLES)[number];

/**
 * What differs between rules and scenes, so that one walk serves both: how the hub answers a list,
 * where the page keeps its items, and how one is opened.
 */
interface Place<Page, Item> {
  component: Type<Page>;
  view: string;
  first: Stored;
  reply(records: Stored[]): object;
  list(page: Page): readonly Item[];
  open(page: Page, item: Item): void;
}

const RULES: Place<ActionsComponent, AutomationRule> = {
  component: ActionsComponent,
  view: 'actions',
  first: lampRule() as Stored,
  reply: (records) => actionsPayload({ actions: records as never }),
  list: (page) => page.actions!.actions,
  open: (page, rule) => page['editAction'](rule),
};

const SCENES: Place<ScriptsComponent, Script> = {
  component: ScriptsComponent,
  view: 'scripts',
  first: scriptsPayload().scripts[0],
  reply: (records) => scriptsPayload({ scripts: records }),
  list: (page) => page.scripts!.scripts,
  open: (page, scene) => page['edit'](scene),
};

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockReturnValue(undefined);
  vi.spyOn(console, 'error').mockReturnValue(undefined);
});

afterEach(() => vi.useRealTimers());

async function start<
  Page extends { onAdd(): void; goBack(): boolean },
  Item extends { id?: number; name?: string },
>(place: Place<Page, Item>) {
  const fake = fakeHub();
  const tunnel = new RequestTunnel(fake.hub, fake.backend, fake.errors, fake.zone);
  fake.hub.connect('vesk-1', 'http://hub');
  const [line] = fake.sockets;

  // The trouble applies to the next save only; ids of new records start at 100.
  const hub = { records: [structuredClone(place.first)], trouble: 'none' as Trouble, nextId: 100 };
  // A body with a known id changes that record; any other gets a new id. A new record that is sent
  // twice is therefore stored twice under one name, which the count at the end would show.
  const store = (body: Stored) => {
    const old = hub.records.find(({ id }) => id === body.id);
    if (old) Object.assign(old, body);
    else hub.records.push({ ...body, id: hub.nextId++ });
  };
  const hear = ({ id, method, body }: TunnelRequest) => {
    const { trouble } = hub;
    const say = (reply: object) => line.say('request', { id, ...reply });
    // Lists are answered before trouble is looked at, so it waits for a save. The clone keeps the
    // page from holding the hub's own records.
    if (method === 'get') return say({ body: structuredClone(place.reply(hub.records)) });
    // Used up here, so a second save in the same step gets through.
    hub.trouble = 'none';
    if (trouble === 'refused') return say({ error: { message: 'No' } });
    // A 'mute' save is stored here and then has no reply below; a 'deaf' one gets neither.
    if (trouble !== 'deaf') store(structuredClone(body) as Stored);
    if (trouble === 'slow') setTimeout(() => say({ body: { ok: true } }), 9000);
    else if (trouble === 'none') say({ body: { ok: true } });
  };
  const emit = line.emit.bind(line);
  line.emit = (event, message) => {
    // Goes first, because hear takes the request from what the line has recorded.
    emit(event, message);
    if (event === 'request') setTimeout(() => hear(line.payloads('request').at(-1) as TunnelRequest), 50);
  };
  await fake.authenticate(line);

  const ui = TestBed.inject(UiService);
  ui.setLocalization('en');
  ui.storage.settings.animation = false;
  Object.assign(ui.storage, { getServerObject: async () => undefined, setServerObj: async () => undefined });
  const { getActions, saveAction, getScripts, saveScript } = new HubCalls(tunnel, fake.backend, fake.hub);
  const { isSent, withdraw } = tunnel;
  Object.assign(ui.socket, { getActions, saveAction, getScripts, saveScript });
  // Both were taken off the tunnel as bare functions, so they need it bound as this again.
  Object.assign(ui.socket, { isSent: isSent.bind(tunnel), withdraw: withdraw.bind(tunnel) });

  ui.frames.setCurrent(place.view);
  const fixture = TestBed.createComponent(place.component);
  const page = fixture.componentInstance;
  ui.backSub().subscribe(() => page.goBack());
  const settle = async (ms = 2000) => {
    // Three rounds: let waiting promises finish, pass the time, then let what that set off finish;
    // the page is drawn after each.
    for (const wait of [0, ms, 0]) {
      await vi.advanceTimersByTimeAsync(wait);
      fixture.changeDetectorRef.markForCheck();
      fixture.detectChanges();
    }
  };
  await settle();
  return {
    hub,
    settle,
    list: () => place.list(page),
    edit: async (item: Item | undefined, name: string) => {
      if (item) place.open(page, item);
      else page.onAdd();
      await settle();
      const field = (fixture.nativeElement as HTMLElement).querySelector('input')!;
      field.value = name;
      field.dispatchEvent(new Event('input'));
      await settle();
    },
    save: async (ms?: number) => {
      ui.clickSave();
      await settle(ms);
    },
    line: async (on: boolean) => {
      if (on) await fake.authenticate(line);
      else line.drop();
      await settle();
    },
    /** Whether somebody was asked. */
    leave: async (answer: 'Yes' | 'No') => {
      ui.clickBack();
      const { uiInteraction } = ui;
      // Noted now, as the flag is reset below before the answer is returned.
      const { questionVisible } = uiInteraction;
      // As the dialog does it.
      await settle();
      if (questionVisible && answer === 'Yes') {
        uiInteraction.dropQuestions();
        ui.needToSave(false);
      }
      uiInteraction.questionVisible = uiInteraction.asksToLeave = false;
      // The first click back only brought up the question; after a yes a second one leaves.
      if (questionVisible && answer === 'Yes') ui.clickBack();
      await settle();
      return questionVisible;
    },
    isEditing: () => ['edit', 'action'].includes(ui.frames.subFrameCurrent!),
  };
}

/** Let it run some hundreds after changing how something is saved. */
const WALKS = 2;

describe.each([
  ['rules', RULES],
  ['scenes', SCENES],
])('%s', (_, place) => {
  it.each(Array.from({ length: WALKS }, (__, index) => index + 1))(
    'are at the end as people have decided, once (seed %i)',
    async (seed) => {
      const dice = new Dice(seed);
      const { hub, list, edit, save, leave, line, settle, isEditing } = await start(place as typeof SCENES);
      /** The names that each record may have now; null where there may be none. */
      const wanted: (string | null)[][] = [[place.first.name]];
      const story: string[] = [];

      for (let step = 0; step < 8; step++) {
        const name = `Name ${step}`;
        const old = dice.chance(0.5) ? dice.oneOf(list()) : undefined;
        const trouble = dice.oneOf(TROUBLES);
        const [insists, isAsked] = [dice.chance(0.5), dice.chance(0.5)];
        story.push(`${old?.name ?? 'new'} -> ${name}: ${trouble}${insists ? ', insists' : ''}`);
        const before = old?.name ?? null;
        let outcome: (string | null)[] = [name];

        await edit(old, name);
        // Another window makes something meanwhile.
        if (dice.chance(1 / 3)) {
          const other = { ...structuredClone(place.first), id: hub.nextId++, name: `Other ${step}` };
          hub.records.push(other);
          wanted.push([other.name]);
        }
        // The line is cut before the save, so the save has to wait for it.
        if (trouble === 'off') await line(false);
        else hub.trouble = trouble;
        await save();
        if (trouble === 'slow') {
          expect(await leave('Yes'), 'nobody is asked about what is on its way').toBe(false);
          await settle(9000);
        } else if (trouble === 'off') {
          if (isAsked) expect(await leave('Yes'), 'nor about what waits for the line').toBe(false);
          await line(true);
        } else if (trouble !== 'none') {
          // A refusal comes at once; with 'mute' and 'deaf' no answer comes, so over a minute
          // passes before the editor is checked.
          if (trouble !== 'refused') await settle(61_000);
          expect(isEditing(), `still open after ${story.join('; ')}`).toBe(true);
          // The trouble is used up, so this save is taken. After 'mute' the record exists already,
          // and saving again must not make a second one.
          if (insists) await save();
          else {
            expect(await leave('Yes')).toBe(true);
            // A refusal leaves the old name. After 'mute' the hub has the new one, after 'deaf'
            // the old, and both are allowed since the user cannot tell which; for a new record
            // before is null, so there may be none.
            outcome = trouble === 'refused' ? [before] : [before, name];
          }
        }
        await settle();
        expect(isEditing(), story.join('; ')).toBe(false);
        // Without the null check a new record would match an entry that may be absent and
        // overwrite it.
        const known = wanted.findIndex((names) => before !== null && names.includes(before));
        if (known >= 0) wanted[known] = outcome;
        else wanted.push(outcome);
      }

      const found = wanted.map((names) => hub.records.filter((record) => names.includes(record.name)).length);
      // Each entry must be found once, or not at all where null allows it.
      const isRight = found.every((count, index) => count === 1 || (!count && wanted[index].includes(null)));
      const names = hub.records.map((record) => record.name);
      // The second number catches records that no entry accounts for.
      expect([isRight, hub.records.length], `${story.join('; ')}\n${names.join(', ')}`).toEqual([
        true,
        found.reduce((sum, count) => sum + count, 0),
      ]);
    },
  );
});
