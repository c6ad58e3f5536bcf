/*
 * Drives the footer navigation with synthetic pointer events and fake time, and checks which views
 * it emits and when a sub-menu opens. The last table checks the placing of a sub-menu as plain
 * arithmetic.
 */
import { TestBed } from '@angular/core/testing';
import { MenuItemList } from '../../core/ui/menu-item';
import { UiService } from '../../core/ui/ui.service';
import { NavigationComponent, subMenuPlace } from './navigation.component';

/**
 * Only the second button has a sub-menu; the chosen views are collected in the order they are
 * emitted.
 */
function open() {
  const ui = TestBed.inject(UiService);
  const subItems = [{ ident: 'tv', title: 'TV', view: 'multimedia' }];
  ui.footer = new MenuItemList({
    items: [
      { id: 5, view: 'rooms' },
      { id: 13, view: 'multimedia', subItems },
    ],
  });
  const fixture = TestBed.createComponent(NavigationComponent);
  const chosen: string[] = [];
  fixture.componentInstance.onClick.subscribe((item) => chosen.push(item.view));
  fixture.detectChanges();
  const buttons = () => fixture.nativeElement.querySelectorAll('.footer-button-container');
  // Pointer 2 plays the second finger: it is the only id sent as not primary.
  const send = (button: number, type: string, clientX = 0, pointerId = 1) =>
    buttons()[button].dispatchEvent(
      new PointerEvent(type, { clientX, pointerId, isPrimary: pointerId !== 2, bubbles: true }),
    );
  return { ui, chosen, send, footer: ui.footer, draw: () => fixture.detectChanges() };
}

beforeEach(() => {
  // Must come before the component is made, so that its long-press timer runs on the fake clock.
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockReturnValue(undefined);
});
afterEach(() => vi.useRealTimers());

// Both limits are tested at their edge: 999 ms and 8 px still make a click, 1000 ms or 9 px do
// not.
it.each([
  ['a tap', 999, 8, ['multimedia'], false],
  ['a press that moves', 0, 9, [], false],
  ['a long press', 1000, 0, [], true],
])('%s', (_, held, moved, views, opened) => {
  const { ui, chosen, send, footer } = open();
  send(1, 'pointerdown');
  vi.advanceTimersByTime(held);
  send(1, 'pointermove', moved);
  send(1, 'pointerup', moved);
  expect(chosen).toEqual(views);
  expect(Boolean(ui.footerSubMenu)).toBe(opened);
  expect(Boolean(footer.items[1].expanded)).toBe(opened);
});

// The timer marks the press as used up even when there is nothing to open, so the release emits
// nothing.
it('opens nothing by a long press on a button without a sub-menu, and follows one finger', () => {
  const { ui, chosen, send } = open();
  send(0, 'pointerdown');
  send(1, 'pointerdown', 0, 2);
  send(1, 'pointerup', 0, 2);
  vi.advanceTimersByTime(1000);
  send(0, 'pointerup');
  expect([chosen, ui.footerSubMenu]).toEqual([[], null]);
});

// The removed button gets no pointerup; the next press must not be blocked by it.
it('stays in use when a button goes while it is pressed', () => {
  const { chosen, send, footer, draw } = open();
  send(1, 'pointerdown');
  footer.items.pop();
  draw();
  send(0, 'pointerdown', 0, 3);
  send(0, 'pointerup', 0, 3);
  expect(chosen).toEqual(['rooms']);
});

// Width 80 grows to 300, so the column starts 110 to the left: 500 gives 390, while 920 gives 810
// and is held at 700.
it.each([
  [500, 80, 1000, { left: 390, width: 300 }],
  [20, 80, 1000, { left: 0, width: 300 }],
  [920, 80, 1000, { left: 700, width: 300 }],
  [0, 80, 250, { left: 0, width: 250 }],
])('puts the sub-menu of a button at %i, %i wide, into a window of %i', (left, width, window, place) => {
  expect(subMenuPlace(left, width, window)).toEqual(place);
});
