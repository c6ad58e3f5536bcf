/*
 * Opens the automation page with stored choices, hub versions and rights in turn, and checks which
 * of the two lists appears. Storage and socket are replaced before the component is created, since
 * it reads the stored name as it starts. A header event then switches to the other list, and only
 * that switch may be stored.
 */
import { TestBed } from '@angular/core/testing';
import { UiService } from '../core/ui/ui.service';
import { actionsPayload, scriptsPayload } from '../testing/automation';
import { AutomationComponent } from './automation.component';

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockReturnValue(undefined);
});

afterEach(() => vi.useRealTimers());

// Rights count only from hub 1.1.201 on, so 1.1.200 opens scenes without view_scripts. An unknown
// name such as 'rooms' starts as actions and moves to scripts for want of view_actions; with no
// rights at all, a stored 'scripts' ends as actions.
it.each([
  [undefined, '1.1.265', { view_actions: true, view_scripts: true }, 'app-actions'],
  ['scripts', '1.1.265', { view_actions: true, view_scripts: true }, 'app-scripts'],
  ['scripts', '1.1.265', { view_actions: true }, 'app-actions'],
  ['scripts', '1.1.200', { view_actions: true }, 'app-scripts'],
  ['rooms', '1.1.265', { view_scripts: true }, 'app-scripts'],
  ['scripts', '1.1.265', {}, 'app-actions'],
])('was left on "%s", hub %s, rights %o: opens %s', async (stored, version, functions, expected) => {
  const ui = TestBed.inject(UiService);
  ui.storage.settings.animation = false;
  ui.backend.serverVersion = version;
  ui.functions = functions;
  const kept: unknown[] = [];
  Object.assign(ui.storage, {
    getString: () => Promise.resolve(stored),
    getServerObject: () => Promise.resolve(undefined),
    setServerObj: () => Promise.resolve(),
    set: (key: string, value: unknown) => Promise.resolve(key === 'automation-active' && kept.push(value)),
  });
  Object.assign(ui.socket, {
    getActions: () => Promise.resolve(actionsPayload()),
    getScripts: () => Promise.resolve(scriptsPayload()),
  });
  const fixture = TestBed.createComponent(AutomationComponent);
  const settle = async () => {
    fixture.changeDetectorRef.markForCheck();
    fixture.detectChanges();
    await vi.advanceTimersByTimeAsync(3000);
    fixture.changeDetectorRef.markForCheck();
    fixture.detectChanges();
  };
  const shown = () => (fixture.nativeElement as HTMLElement).firstElementChild?.localName;
  await settle();
  expect([shown(), fixture.componentInstance.goBack()]).toEqual([expected, false]);

  const other = expected === 'app-actions' ? 'scripts' : 'actions';
  ui.frames.headerSubject.next({ ident: other, title: () => '', active: () => false });
  await settle();
  expect([shown(), kept]).toEqual([`app-${other}`, [other]]);
});
