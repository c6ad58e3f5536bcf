import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { type ContextMenuItem, UiInteractionService } from '../../core/ui/ui-interaction.service';
import { kitProviders } from '../../testing/kit';
import { ContextMenuComponent } from './context-menu.component';

it('hands over each choice, stays open for power and speed, and closes by itself three minutes after them', () => {
  vi.useFakeTimers();
  const rooms = new Subject<null>();
  const chosen: [number, unknown][] = [];
  const ui = {
    showContextMenu: (items: ContextMenuItem[] | null) =>
      TestBed.inject(UiInteractionService).showContextMenu(items),
    roomsSub: () => rooms,
    findDevice: (ident: string) => (ident === 'lamp' ? {} : undefined),
    clickContextMenu: ({ id, value }: ContextMenuItem) => chosen.push([id, value]),
  };
  TestBed.configureTestingModule({ providers: kitProviders(ui) });
  const interaction = TestBed.inject(UiInteractionService);
  const fixture = TestBed.createComponent(ContextMenuComponent);
  const element: HTMLElement = fixture.nativeElement;
  const open = (...items: object[]): void => {
    interaction.showContextMenu(items as ContextMenuItem[]);
    fixture.detectChanges();
  };
  const press = (name: string): void =>
    [...element.querySelectorAll('button')].find((button) => button.textContent.trim() === name)!.click();

  fixture.detectChanges();
  expect(element.textContent).toBe('');

  open({ id: -2, title: 'Power', type: 'switcher', value: false }, { id: null, title: 'Nothing' });
  // The timer has run since the component started. "on" at 100 seconds starts its 180 anew, so the
  // menu lasts until 280 and not 180.
  vi.advanceTimersByTime(100_000);
  press('on');
  press('Nothing');
  expect(chosen).toEqual([[-2, true]]);
  vi.advanceTimersByTime(179_999);
  expect(interaction.menu).not.toBeNull();
  vi.advanceTimersByTime(1);
  expect(interaction.menu).toBeNull();

  open({ id: -4, title: 'Target', type: 'slider', value: 22, params: { unit: '°C' } });
  expect(element.textContent).toContain('22 °C');
  open({ id: -4, title: 'Temperature' });
  // An id outside `STAYS_OPEN` closes the sheet at once. This is the second choice, because the
  // entry with id null handed over nothing.
  press('Temperature');
  expect([chosen.length, interaction.menu]).toEqual([2, null]);

  // Of a device that somebody else deletes nothing can be chosen any more.
  const left = ['lamp', 'camera'].map((ident) => {
    open({ id: -4, title: 'Temperature', data: { device: { ident } } });
    // The subject calls the component synchronously, so the menu can be read right after it.
    rooms.next(null);
    return interaction.menu?.length;
  });
  expect(left).toEqual([1, undefined]);
  vi.useRealTimers();
});
