/*
 * Clicks a mounted checkbox and compares what it shows with the form control's value and the
 * emitted clicks, in both looks. `checked` runs change detection before it reads, so that values
 * set straight on the control have reached the page.
 */
import { TestBed } from '@angular/core/testing';
import { FormControl, FormGroup } from '@angular/forms';
import { CheckboxComponent } from './checkbox.component';

function open(inputs: Record<string, unknown>) {
  const fixture = TestBed.createComponent(CheckboxComponent);
  for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
  const clicks = vi.fn();
  fixture.componentInstance.onClick.subscribe(clicks);
  fixture.detectChanges();
  const button: HTMLElement = fixture.nativeElement.querySelector('button');
  const checked = () => {
    fixture.detectChanges();
    return button.ariaChecked === 'true';
  };
  return { button, checked, clicks };
}

beforeEach(() => void vi.spyOn(console, 'log').mockReturnValue(undefined));

it('shows in the modern look what the form holds, and takes a pick into it', () => {
  const control = new FormControl<unknown>('yes');
  // Both controls are named `on`; the outer one must stay false, which shows that `group` picks
  // the nested one.
  const form = new FormGroup({ on: new FormControl(false), rooms: new FormGroup({ on: control }) });
  const { button, checked, clicks } = open({ modern: true, form, group: 'rooms', key: 'on' });
  expect(checked()).toBe(true);
  button.click();
  expect([control.value, control.dirty, form.value.on, checked()]).toEqual([false, true, false, false]);
  control.setValue(true);
  expect(checked()).toBe(true);
  expect(clicks).toHaveBeenCalledTimes(1);

  control.disable();
  expect(checked()).toBe(true);
  button.click();
  expect([control.value, clicks.mock.calls.length]).toEqual([true, 1]);
});

it('stays on the old value when its screen refuses the new one', () => {
  const control = new FormControl(true);
  const { button, checked, clicks } = open({ modern: true, form: new FormGroup({ on: control }), key: 'on' });
  // Runs during the emit, after the control took false. The component then writes the control's
  // value to the switcher, so the switch has to go back to true.
  clicks.mockImplementation(() => control.setValue(true));
  button.click();
  expect(checked()).toBe(true);
});

it('has a value of its own in the older look', () => {
  const control = new FormControl(false);
  const { button, checked } = open({ form: new FormGroup({ on: control }), key: 'on' });
  control.setValue(true);
  expect(checked()).toBe(false);
  // The box still holds the false it copied at the start, so this tap turns it to true and writes
  // that to the control without marking it dirty.
  button.click();
  expect([checked(), control.value, control.dirty]).toEqual([true, true, false]);

  // Without a form there is no control to write to, yet the box still flips and emits.
  const alone = open({ title: 'Alone' });
  alone.button.click();
  expect([alone.checked(), alone.clicks.mock.calls.length]).toEqual([true, 1]);
});
