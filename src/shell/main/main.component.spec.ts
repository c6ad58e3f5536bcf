/*
 * Tests the main component's navigation without its template: footer clicks, the way back, swipes
 * and the end of edit mode. A helper builds the component with real services and hands out small
 * drivers for clicks and touches. The tests then compare the current frame and page, or what the
 * services' streams have told. Timers are fake, so delayed steps happen only when a test runs
 * them.
 */
import { TestBed } from '@angular/core/testing';
import type { DashboardDefinition } from '../../core/records/dashboards';
import { MenuItem, type MenuItemFields } from '../../core/ui/menu-item';
import { UiService } from '../../core/ui/ui.service';
import { MainComponent } from './main.component';

async function open(dashboards = 0) {
  // With an empty template the view queries find nothing, so going back never reaches a page or
  // the rooms component.
  TestBed.overrideComponent(MainComponent, { set: { imports: [], template: '' } });
  // Parts of the frame load when they are needed, and the test bed asks to wait for them.
  await TestBed.compileComponents();
  const ui = TestBed.inject(UiService);
  ui.storage.settings.animation = false;
  // Three dashboards get the idents d0 to d2 and the ids 0 to 2.
  ui.uiDashboardState.dashboard.push(
    ...Array.from({ length: dashboards }, (_, id) => ({ ident: `d${id}`, id }) as DashboardDefinition),
  );
  const fixture = TestBed.createComponent(MainComponent);
  fixture.detectChanges();
  const main = fixture.componentInstance;
  const page = () => `${ui.frames.frameCurrent}/${ui.frames.subFrameCurrent}`;
  return {
    ui,
    main,
    page,
    click: (item: MenuItemFields) => {
      main['clickButton'](new MenuItem({ lcl: ui.lcl }, item));
      // The title of a newly opened dashboard view is set in a timeout, so it is there only after
      // this.
      vi.runAllTimers();
    },
    // The height stays 0, which makes each movement purely horizontal.
    touch: (type: 'touchstart' | 'touchend', clientX: number, fingers = 1) =>
      main[type]({
        changedTouches: [{ clientX, clientY: 0 }],
        touches: { length: fingers },
      } as unknown as TouchEvent),
  };
}

const GENERAL = { id: 6, view: 'dashboard' };

beforeEach(() => {
  // Must come before the component is created, because its start already sets timers.
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockReturnValue(undefined);
});
afterEach(() => vi.useRealTimers());

it('offers many dashboards in the picker, and few at once', async () => {
  const many = await open(7);
  many.click(GENERAL);
  expect(many.page()).toBe('dashboard/dashboardList');

  // The second half needs fresh services, or the seven dashboards would still be there.
  TestBed.resetTestingModule();
  const few = await open(6);
  few.click(GENERAL);
  expect(few.page()).toBe('dashboard/dashboard');
  // From the picker the same button must lead on to the dashboard, though the view is already
  // open.
  few.ui.frames.setCurrent('dashboard', 'dashboardList');
  few.click(GENERAL);
  expect(few.page()).toBe('dashboard/dashboard');
  expect(few.ui.frames.title).toBe(few.ui.lcl.menu.dashboard);
});

it('selects the dashboard of a button, and tells the open dashboard page', async () => {
  const { ui, click } = await open(3);
  const changes: unknown[] = [];
  ui.footerChangeSub().subscribe((change) => changes.push(change));
  click({ id: 10_005, view: 'dashboard', _name: 'Energy' });
  // 10_005 stands for device 5. The view was not open yet, so no change is told.
  expect([ui.selectedDashboardId, ui.frames.title, changes]).toEqual([5, 'Energy', []]);
  click({ id: 10_007, view: 'dashboard', ident: 'heat', _name: 'Heat' });
  expect([ui.selectedDashboard, ui.selectedDashboardId, ui.frames.title]).toEqual(['heat', 7, 'Heat']);
  // Now the view is open, and the id goes out with the offset added again: 10_000 + 7.
  expect(changes).toEqual([{ current: 'dashboard', next: 'dashboard', id: 10_007, ident: 'heat' }]);
});

it('leads home from the first page of a view, but not by a second tap on the way there', async () => {
  const { ui, page } = await open();
  // Only with animation does going back last long enough for a second tap to fall into it.
  ui.storage.settings.animation = true;
  ui.showViewEx({ view: 'settings' }, 'servers');
  vi.runAllTimers();
  ui.frames.goBack();
  ui.clickBack();
  expect(page()).toBe('settings/settings');
  vi.runAllTimers();
  ui.clickBack();
  expect(page()).toBe('rooms/rooms');
});

it('goes back by a swipe to the right, and asks first where changes are not saved', async () => {
  const { ui, touch } = await open();
  ui.frames.setCurrent('scripts', 'edit');
  const back = vi.fn();
  ui.backSub().subscribe(back);
  // From 100 to 150 is too short, and one pixel more is enough.
  const swipe = (distance: number) => (touch('touchstart', 100), touch('touchend', 100 + distance));
  swipe(50);
  expect(back).not.toHaveBeenCalled();
  ui.needToSave(true);
  swipe(51);
  expect([ui.uiInteraction.questionVisible, back.mock.calls.length]).toEqual([true, 0]);
  ui.uiInteraction.questionVisible = false;
  ui.needToSave(false);
  swipe(51);
  expect(back).toHaveBeenCalledOnce();
});

it('ends edit mode with the view: the next one needs its footer and its way back', async () => {
  const { ui } = await open();
  ui.frames.setCurrent('rooms');
  ui.editMode = true;
  // Another page of the same view leaves edit mode alone.
  ui.frames.setCurrent('rooms', 'room');
  expect(ui.editMode).toBe(true);
  const told = vi.fn();
  ui.frames.toolbarSub().subscribe(told);
  ui.frames.setCurrent('stats');
  expect(ui.editMode).toBe(false);
  expect(told).toHaveBeenCalledWith('edit-mode-cancel');
});

it('takes no swipe from a touch that began on a control, nor from two fingers', async () => {
  const { ui, touch } = await open();
  const swipe = vi.fn();
  ui.swipeSub().subscribe(swipe);
  // The block counts at the start of the touch, so lifting it before the end does not help.
  ui.blockSwipe = true;
  touch('touchstart', 0);
  ui.blockSwipe = false;
  touch('touchend', 200);
  touch('touchstart', 0);
  // The second finger discards the start at 0, so neither of the two ends that follow has anything
  // to measure from.
  touch('touchstart', 300, 2);
  touch('touchend', 100, 1);
  touch('touchend', 200, 0);
  expect(swipe).not.toHaveBeenCalled();
});
