import { TestBed } from '@angular/core/testing';
import { UiService } from '../core/ui/ui.service';
import { CustomComponent } from './custom.component';

afterEach(() => vi.useRealTimers());

it('calls nobody back who has opened another view while a card was saved', async () => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockReturnValue(undefined);
  const ui = TestBed.inject(UiService);
  let answer = () => {};
  const addCustomData = vi.fn(() => new Promise((resolve) => (answer = () => resolve({ items: [] }))));
  Object.assign(ui.socket, { addCustomData, getCustomData: () => Promise.resolve({ items: [] }) });
  ui.frames.setCurrent('custom');
  const fixture = TestBed.createComponent(CustomComponent);
  const page = fixture.componentInstance;
  page.settings = { id: 1, ident: 'list', name: 'List', fields: [] };
  fixture.detectChanges();
  const settle = () => vi.advanceTimersByTimeAsync(2000);
  await settle();
  page.onAdd();
  await settle();
  page.onSave();
  expect(addCustomData).toHaveBeenCalledOnce();
  ui.frames.setCurrent('rooms');
  answer();
  await settle();
  expect(ui.frames.frameCurrent).toBe('rooms');
});
