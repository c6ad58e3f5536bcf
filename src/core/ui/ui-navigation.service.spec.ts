/*
 * Checks which view a name opens and under what title, and how ident and device id complete each
 * other when a dashboard is selected. Frames and storage are bare spies, so what is tested is what
 * the service hands on to them.
 */
import { LOCALIZATION_EN as lcl } from '../../assets/texts/en';
import type { StorageService } from '../store/storage.service';
import type { FramesService } from './frames.service';
import { UiNavigationService } from './ui-navigation.service';

function create() {
  const setCurrent = vi.fn();
  const setServerObj = vi.fn();
  const ui = new UiNavigationService(
    { setCurrent } as unknown as FramesService,
    { setServerObj } as unknown as StorageService,
  );
  return { ui, setCurrent, setServerObj };
}

it.each([
  { name: 'events', opened: 'events', title: lcl.menu.events },
  { name: 'rooms', opened: 'settings', title: lcl.menu.settings },
  { name: 'dashboard', opened: 'welcome', title: '' },
  { name: 'custom', opened: 'custom', title: 'Plants' },
])('opens $opened for $name', ({ name, opened, title }) => {
  const { ui, setCurrent } = create();
  // "Journal" must lose to the menu's own text. No menu text exists for "custom", so there the
  // item's name is the title.
  const items = [
    { view: 'events', _name: 'Journal' },
    { view: 'custom', _name: 'Plants' },
  ];
  ui.showView(name, { items }, lcl);
  expect(ui.view?.view).toBe(opened);
  expect(setCurrent).toHaveBeenCalledWith(opened, null, title);
});

it('selects a dashboard by its ident or by its device, and remembers it for this hub', () => {
  const { ui, setServerObj } = create();
  const device = { ident: 'panel', device_id: 7 };
  const select = (ident?: string, id?: number, store?: boolean) => {
    ui.changeDashboard(
      (wanted) => (wanted === 7 ? device : null),
      (wanted) => (wanted === 'panel' ? device : null),
      ident,
      id,
      store,
    );
    return [ui.selectedDashboard, ui.selectedDashboardId];
  };
  expect(select('panel')).toEqual(['panel', 7]);
  expect(select(undefined, 7)).toEqual(['panel', 7]);
  expect(select('panel', 7, false)).toEqual(['panel', 7]);
  // An unknown device keeps its id but clears the ident of the earlier selection.
  expect(select(undefined, 8)).toEqual([undefined, 8]);
  // Two of four calls are stored: the third asked not to be, and the fourth had no ident to store.
  expect(setServerObj.mock.calls).toEqual([
    ['dashboard', 'panel'],
    ['dashboard', 'panel'],
  ]);
});
