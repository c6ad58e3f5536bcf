/*
 * Plays the question dialog together with the UI service: a test marks unsaved data, tries to
 * leave and answers what is asked. Each answer draws a new dialog, notes its words and clicks the
 * button with the given text. The service then tells whether the navigation went on and whether a
 * question is still open. Where questions queue up, fake time must pass the pause between two
 * dialogs.
 */
import { TestBed } from '@angular/core/testing';
import { UiService } from '../../core/ui/ui.service';
import { QuestionBackComponent } from './question-back.component';

/** The dialog as the root screen shows it: there while a question is asked. */
function dialog() {
  const ui = TestBed.inject(UiService);
  ui.setLocalization('en');
  ui.frames.setCurrent('scripts', 'edit');
  const back = vi.fn();
  ui.backSub().subscribe(back);
  const answer = (text: string) => {
    expect(ui.uiInteraction.questionVisible).toBe(true);
    const fixture = TestBed.createComponent(QuestionBackComponent);
    fixture.detectChanges();
    const host: HTMLElement = fixture.nativeElement;
    // Read before the click, because closing the dialog resets the texts. The list follows the
    // page: heading, explanation if there is one, then buttons.
    const shown = [...host.querySelectorAll('h2, p, button')].map((element) => element.textContent?.trim());
    [...host.querySelectorAll('button')].find((button) => button.textContent?.trim() === text)!.click();
    // Destroying the dialog is part of the course: it resets the question and, 500 ms later, calls
    // for the next one. If the click has led to another question, the dialog stays.
    if (!ui.uiInteraction.questionVisible) fixture.destroy();
    return shown;
  };
  return { ui, back, answer };
}

beforeEach(() => void vi.spyOn(console, 'log').mockReturnValue(undefined));

it('asks again after a no, and goes one step back after a yes', () => {
  const { ui, back, answer } = dialog();
  ui.needToSave(true);
  ui.clickBack();
  expect(answer('No')).toEqual(['Exit without saving?', 'There is unsaved data', 'No', 'Yes']);
  // A no clears the pending answers but not the unsaved mark, so the same step asks again.
  ui.clickBack();
  expect(back).not.toHaveBeenCalled();
  answer('Yes');
  expect(back).toHaveBeenCalledOnce();
});

it('goes on with the click that it held back, once', () => {
  const { ui, back, answer } = dialog();
  const emit = vi.fn();
  ui.needToSave(true);
  ui.clickOutside({ emit }, 'cameras');
  answer('Yes');
  // The held-back click is sent on with its data in place of a step back. Closing has forgotten
  // it, so the second yes below goes back and does not emit again.
  expect([emit.mock.calls, back.mock.calls.length]).toEqual([[['cameras']], 0]);
  ui.needToSave(true);
  ui.clickBack();
  answer('Yes');
  expect([emit.mock.calls.length, back.mock.calls.length]).toEqual([1, 1]);
});

it('keeps its words while it is open: whatever else is asked then waits, and falls with what it was about', async () => {
  vi.useFakeTimers();
  const { ui, back, answer } = dialog();
  ui.needToSave(true);
  const waits = () => {
    // The question about leaving opens first, so the one asked right after it has to queue.
    ui.clickBack();
    return ui.ask('Replace what others have changed?');
  };
  // One second is longer than the pause of 500 ms, and the async form also lets promises settle.
  const next = () => vi.advanceTimersByTimeAsync(1000);

  const question = waits();
  expect(answer('No')[0]).toBe('Exit without saving?');
  expect(ui.uiInteraction.questionVisible, 'a second tap answers nothing').toBe(false);
  await next();
  expect(answer('Yes')[0]).toBe('Replace what others have changed?');
  await next();

  const left = waits();
  // Leaving drops whatever was queued behind the question, so the promise in left resolves to
  // false.
  answer('Yes');
  await next();
  const ofHome = ui.ask('Delete the kitchen?');
  ui.signOut();
  expect([await question, await left, await ofHome]).toEqual([true, false, false]);
  expect([back.mock.calls.length, ui.uiInteraction.questionVisible]).toEqual([1, false]);
  vi.useRealTimers();
});

it('asks for others, whatever another window changes, then speaks its own words again', async () => {
  const { ui, answer } = dialog();
  const yes = vi.fn();
  const { uiInteraction } = ui;
  Object.assign(uiInteraction, { questionText1: 'Mark all?', questionText2: '', questionYes: yes });
  uiInteraction.questionVisible = true;
  ui.needToSave(true);
  // Changing the language must not overwrite the words of a question that is open.
  await ui.setLocalization('ru');
  expect(answer('Yes')).toEqual(['Mark all?', 'No', 'Yes']);
  expect(yes).toHaveBeenCalledOnce();
  // This yes belonged to somebody else's question, so it must not clear the unsaved mark.
  expect(uiInteraction.hasUnsavedChanges(ui.frames)).toBe(true);
  await ui.setLocalization('en');
  // An empty text for the first button leaves a single button, and without the second text the
  // first becomes the heading.
  Object.assign(uiInteraction, { questionText2: '', questionButton1Text: '', questionButton2Text: 'Ok' });
  uiInteraction.questionVisible = true;
  expect(answer('Ok')).toEqual(['There is unsaved data', 'Ok']);
  expect(uiInteraction.questionText2).toBe('Exit without saving?');
  expect(yes).toHaveBeenCalledOnce();
});
