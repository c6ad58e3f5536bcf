/*
 * Checks where `clickBase` leads, by the open view, the item clicked and unsaved changes. The
 * stubs and the click output all write to one list, so each row fixes the order of the calls as
 * well as their arguments.
 */
import { TestBed } from '@angular/core/testing';
import { FramesService } from '../../core/ui/frames.service';
import { UiInteractionService } from '../../core/ui/ui-interaction.service';
import { kitProviders } from '../../testing/kit';
import { BaseControlComponent, type NavigationItem } from './base-control.component';

// Gives the real clock back even when a row fails.
afterEach(() => vi.useRealTimers());

const rooms = { view: 'rooms', id: 5 };
/**
 * Its id lies above `DEVICE_DASHBOARD`; what remains after subtracting that is device 7. The id 6
 * in a later row lies below, so no dashboard is changed there.
 */
const energy = { view: 'dashboard', id: 10_007 };

it.each<[string, string, NavigationItem | undefined, unknown[]]>([
  ['rooms', 'nothing in particular', undefined, [['click', undefined]]],
  ['rooms', 'another view', rooms, [['click', rooms]]],
  [
    'rooms',
    'the dashboard of a device',
    energy,
    [
      ['dashboard', undefined, 7],
      ['click', energy],
    ],
  ],
  ['rooms', 'the general dashboard', { view: 'dashboard', id: 6 }, [['click', { view: 'dashboard', id: 6 }]]],
  [
    'custom',
    'another page of the hub',
    { view: 'custom', id: 1001 },
    [['show', { view: 'custom', id: 1001 }]],
  ],
  [
    'dashboard',
    'another view',
    rooms,
    [
      ['footer', { current: 'dashboard', id: 5 }],
      ['footer', { current: 'dashboard', next: 'rooms', id: 5, ident: undefined }],
      ['click', rooms],
    ],
  ],
  ['settings', 'another view, with something unsaved', rooms, [['question', rooms]]],
])('leads from "%s" to %s', (frameCurrent, _, item, expected) => {
  vi.useFakeTimers();
  const events: unknown[] = [];
  const note =
    (name: string) =>
    (...values: unknown[]) =>
      void events.push([name, ...values]);
  const entry = (frame: string) => (frame === frameCurrent ? {} : undefined);
  const frames = { frameCurrent, subFrameCurrent: 'profile', entry };
  TestBed.configureTestingModule({
    providers: [
      kitProviders({
        changeDashboard: note('dashboard'),
        footerChangeNext: note('footer'),
        show: note('show'),
        // Drops the emitter, so that the row need only name the item.
        clickOutside: (_emitter: unknown, data: unknown) => note('question')(data),
      }),
      { provide: FramesService, useValue: frames },
    ],
  });
  const interaction = TestBed.inject(UiInteractionService);
  // These marks are the same in each row; only the row with "settings" open matches them and ends
  // in the question.
  interaction.needToSaveFrame = 'settings';
  interaction.needToSaveSubFrame = 'profile';
  const { componentInstance } = TestBed.createComponent(BaseControlComponent);
  componentInstance.onClick.subscribe(note('click'));
  componentInstance.clickBase(item);
  // Leaving the dashboard nests one timeout in another. This runs both; without it, only the first
  // footer call would be in the list.
  vi.runAllTimers();
  expect(events).toEqual(expected);
});
