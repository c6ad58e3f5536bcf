/*
 * Plays the hub for a real CustomComponent and checks what people see and what the hub is sent.
 * `open` lays the test's functions over the injected socket, shows the frame and gives the list
 * its settings; from then on a test acts through the component, the toolbar, the footer or the
 * settings. Time is faked, so requests and animations move on only when `settle` or a test
 * advances the clock. Hub answers are promises that a test resolves, rejects or leaves open, which
 * fixes the order in which an answer and a tap arrive.
 */
import { TestBed } from '@angular/core/testing';
import { periodRange } from '../core/helpers/period';
import type { CustomSettingField } from '../core/records/hub';
import { UiService } from '../core/ui/ui.service';
import { CustomComponent } from './custom.component';

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockReturnValue(undefined);
});

afterEach(() => vi.useRealTimers());

/**
 * The async form also lets promise callbacks run between the timers; a plain advance would leave
 * the hub's answers unread.
 */
const settle = () => vi.advanceTimersByTimeAsync(2000);

/** An open list, with a hub that the test plays. */
async function open(hub: object, fields: CustomSettingField[] = []) {
  const ui = TestBed.inject(UiService);
  Object.assign(ui.socket, hub);
  // This comes before anything is tapped: `onAdd` and the toolbar listener do nothing unless the
  // current frame is 'custom'.
  ui.frames.setCurrent('custom');
  const fixture = TestBed.createComponent(CustomComponent);
  const page = fixture.componentInstance;
  // The settings must be there before the first update, which gives up at once without them.
  page.settings = { id: 1, ident: 'list', name: 'List', fields };
  fixture.detectChanges();
  await settle();
  // Bindings are rendered anew before each reading, since a test changes the component from
  // outside.
  const text = () => (fixture.detectChanges(), fixture.nativeElement.textContent as string);
  return { ui, page, text };
}

it('calls nobody back who has opened another view while a card was saved', async () => {
  let answer = () => {};
  const addCustomData = vi.fn(() => new Promise((resolve) => (answer = () => resolve({ items: [] }))));
  const { ui, page } = await open({ addCustomData, getCustomData: () => Promise.resolve({ items: [] }) });
  page.onAdd();
  await settle();
  page.onSave();
  expect(addCustomData).toHaveBeenCalledOnce();
  // The view changes while the save is still pending. When the answer comes, `save` finds that its
  // editor is no longer in front and does not go back.
  ui.frames.setCurrent('rooms');
  answer();
  await settle();
  expect(ui.frames.frameCurrent).toBe('rooms');
});

it('asks before it drops what was typed into a card, and only then', async () => {
  const fields = [{ id: 'title', name: 'Title', type: 'text' }];
  const { ui, page } = await open({ getCustomData: async () => ({ categories: [] }) }, fields);
  const leave = async () => {
    ui.clickBack();
    await settle();
    return ui.uiInteraction.questionVisible;
  };
  page.onAdd();
  await settle();
  page['form'].patchValue({ title: 'Milk' });
  expect(await leave()).toBe(true);
  page.goBack();
  await settle();
  // `edit` fills the form before it listens to `valueChanges`, so the card's own values do not
  // count as typed.
  page['edit']({ id: 1, title: 'Tea' });
  await settle();
  expect(await leave()).toBe(false);
});

it('a change or a question without an answer leaves the list there', async () => {
  const silence = () => new Promise<never>(() => {});
  const hub = { addCustomData: silence, deleteCustomData: silence, updateCustomData: silence };
  const categories = [{ name: 'Fridge', items: [{ id: 1 }, { id: 2 }] }];
  const getCustomData = vi.fn(async () => ({ categories, pages: 2 }));
  const { ui, page, text } = await open({ ...hub, getCustomData });
  page.onAdd();
  await settle();
  page.onSave();
  await settle();
  page.goBack();
  await settle();
  expect(text()).toContain('Fridge');

  ui.frames.toolbarClick('edit');
  ui.footerSubject.next({ ident: 'bought' });
  // The call is not awaited, because the hub's answer never comes. The card leaves the shown list
  // before the hub is asked.
  void page['delete']({ id: 2 });
  await settle();
  expect(text()).toContain('Fridge');
  // A second tap has nothing left to delete.
  expect(page.data!.categories![0].items).toHaveLength(1);

  getCustomData.mockImplementation(silence);
  // The argument is an index, so 1 asks for page 2. Without a reply nothing replaces the cards of
  // page 1.
  page['onMore'](1);
  await settle();
  expect(text()).toContain('Fridge');
});

it('asks again for a list of which nothing is known, when nobody has answered', async () => {
  // It rejects without a reason, which stands for no answer: only then does `update` set a timer
  // to ask again. A rejection with a reason would not be repeated.
  const getCustomData = vi.fn<() => Promise<object>>(() => Promise.reject());
  const { text } = await open({ getCustomData });
  getCustomData.mockResolvedValue({ categories: [{ name: 'Fridge' }] });
  await vi.advanceTimersByTimeAsync(31_000);
  expect(text()).toContain('Fridge');
});

it('turns back to the last page when the cards of the one behind it have gone', async () => {
  let pages = 3;
  // The fourth argument is the page asked for, and the reply names it again.
  const getCustomData = vi.fn(async (...[, , , page]: unknown[]) => ({ categories: [], pages, page }));
  const { page } = await open({ getCustomData });
  page['onMore'](2);
  await settle();
  expect(page.data).toMatchObject({ page: 3 });
  pages = 2;
  // Page 3 is asked for once more, but the reply says 2 pages. As 3 > 2, `applyData` calls
  // `onMore(1)`, which loads page 2.
  page['update']();
  await settle();
  expect([page.data, page['page']]).toMatchObject([{ page: 2 }, 2]);
});

it('tells the hub of the cards that were chosen this time, not of those before', async () => {
  const updateCustomData = vi.fn(() => Promise.resolve());
  const categories = [{ items: [{ id: 1 }, { id: 2 }] }];
  const { ui, page } = await open({ updateCustomData, getCustomData: async () => ({ categories }) });
  const choose = (place: number) => {
    ui.frames.toolbarClick('edit');
    page.data!.categories![0].items![place].selected = true;
  };
  choose(0);
  ui.frames.toolbarClick('cancel');
  choose(1);
  ui.footerSubject.next({ ident: 'delete' });
  // The items are ids, not places: place 1 holds id 2. A mark left over from the first choice
  // would give [1, 2].
  const value = { command: 'delete', items: [2] };
  expect(updateCustomData).toHaveBeenCalledExactlyOnceWith({ ident: 'list', value });
});

it('knows its filter also when the hub has described the list anew, as it does after every break of the line', async () => {
  const fields = ['shelf', 'name'].map((id) => ({ id, name: id, type: 'text', filter: id === 'shelf' }));
  const { ui, page } = await open({ getCustomData: async () => ({ categories: [] }) }, fields);
  page['filterForm'].patchValue({ shelf: '2' });
  page['applyFilter']();
  // The fields are described anew and both forms rebuilt; the chosen filter values are carried
  // over into the new filter form.
  ui.customSettingsUpdateNext();
  expect(page['filterForm'].value).toEqual({ shelf: '2' });
  page.onAdd();
  expect(page['form'].value).toMatchObject({ shelf: '2' });
  // Another id makes it another list, so the filter form is replaced by an empty one and nothing
  // is carried over.
  page.settings = { id: 2, ident: 'other', name: 'Other', fields };
  await settle();
  expect(page['filterForm'].value).not.toEqual({ shelf: '2' });
});

it('begins a new card as its fields say when the filter has been emptied', async () => {
  const fields = [{ id: 'shelf', name: 'Shelf', type: 'text', filter: true, defaultValue: '1' }];
  const { page } = await open({ getCustomData: async () => ({ categories: [] }) }, fields);
  // The order matters: '2' first becomes the default of the new card's input, and the emptied
  // filter must then bring back the field's own '1'.
  for (const [shelf, expected] of [
    ['2', '2'],
    [null, '1'],
  ]) {
    page['filterForm'].patchValue({ shelf });
    page['applyFilter']();
    page.onAdd();
    expect(page['form'].value).toEqual({ shelf: expected });
  }
});

it('asks nobody about a card that is saved as soon as it is clear what others have changed', async () => {
  const card = { id: 1, note: '' };
  const getCustomData = vi.fn<() => Promise<object>>(async () => ({ categories: [{ items: [card] }] }));
  const addCustomData = vi.fn(async () => {});
  const fields = [{ id: 'note', name: 'Note', type: 'text' }];
  const { ui, page } = await open({ getCustomData, addCustomData }, fields);
  let answer = () => {};
  // Each request for the list from here on gets this same open promise, so one `answer` settles
  // them together.
  getCustomData.mockReturnValue(new Promise((resolve) => (answer = () => resolve({ categories: [] }))));
  page['update']();
  page['edit'](card);
  await settle();
  page['form'].patchValue({ note: 'Fresh' });
  page.onSave();
  await settle();
  ui.clickBack();
  expect(ui.uiInteraction.questionVisible).toBe(false);
  answer();
  await settle();
  // The list that arrived no longer holds card 1, and the change is sent all the same.
  expect(addCustomData).toHaveBeenCalledOnce();
});

it('sends what was changed without a connection also when the list needs one by now', async () => {
  const addCustomData = vi.fn(() => Promise.resolve());
  const { ui, page } = await open({ addCustomData, getCustomData: async () => ({ categories: [] }) });
  // The queue works through the store and, where there are any, the browser's locks, which a fake
  // clock does not drive; hence `waitFor` instead of `settle`.
  vi.useRealTimers();
  // Id and ident stay the same, so the list does not start anew when only its way of working
  // changes.
  page.settings = { ...page.settings!, work_offline: true };
  await page['offline'].save({}, { title: 'Bread' });
  // The first attempt to send has to end before the mode changes, or it could overlap with the one
  // under test.
  await vi.waitFor(() => expect(page['offline']['syncing']).toBe(false));
  page.settings = { ...page.settings, work_offline: false };
  vi.spyOn(ui.socket, 'connected', 'get').mockReturnValue(true);
  // Without offline work, `updateEx` still starts the queue before it loads the list, and that
  // sends the bread.
  page['update']();
  await vi.waitFor(() => expect(addCustomData).toHaveBeenCalledOnce());
});

it('offers no field for a file, which could not be sent, and keeps what the card has there', async () => {
  const addCustomData = vi.fn(async (_: object) => {});
  const fields = ['text', 'file'].map((type) => ({ id: type, name: `A ${type}`, type, required: true }));
  const { page, text } = await open({ addCustomData, getCustomData: async () => ({}) }, fields);
  page['edit']({ id: 1, text: 'Milk', file: 'milk.png' });
  await settle();
  expect(text()).toContain('A text');
  expect(text()).not.toContain('A file');
  // The file is required too, but completeness is judged by the inputs, so it does not hold the
  // save back.
  page.onSave();
  await settle();
  const data = { text: 'Milk', file: 'milk.png' };
  expect(addCustomData).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ value: expect.objectContaining({ data }) }),
  );
});

it('shows of each card its own date, and none where there is none', async () => {
  const fields = [{ id: 'until', name: 'Until', type: 'calendar' }];
  const { page, text } = await open({ getCustomData: async () => ({}) }, fields);
  const seen = [];
  for (const day of [3, 9, undefined]) {
    // Month 11 is December, hence '.12' below. Without a day the spread adds nothing, and the card
    // has no `until` at all.
    page['edit']({ id: day, ...(day && { until: periodRange(0, new Date(2026, 11, day)) }) });
    await settle();
    seen.push(/\d\d\.12/.exec(text())?.[0]);
    page.goBack();
    await settle();
    // The editor must be gone before the next card opens, or the date read there could be the last
    // card's.
    expect(text()).not.toContain('Until');
  }
  expect(seen).toEqual(['03.12', '09.12', undefined]);
});
