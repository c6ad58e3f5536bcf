/*
 * Tests the input inside a page that holds two of them, one editing a control of a form and one
 * bound by ngModel. A test opens the page with the fields it needs, sends DOM events to the input
 * and reads the result from the form or the page.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FormControl, FormGroup, FormsModule } from '@angular/forms';
import { UiService } from '../../core/ui/ui.service';
import { InputComponent, type FileSelection } from './input.component';

@Component({
  imports: [FormsModule, InputComponent],
  template: `
    <app-input
      [form]="form"
      [name]="name"
      [type]="type"
      [modern]="modern"
      description="Help"
      title="Field"
      (onEnter)="entered = entered + 1"
      (onFileSelected)="file = $event"
    />
    <app-input class="model" title="Model" [(ngModel)]="value" />
  `,
})
class Page {
  form = new FormGroup({ key: new FormControl('secret'), image: new FormControl('') });
  name = 'key';
  type = 'text';
  modern = false;
  entered = 0;
  value = 'first';
  file?: FileSelection;
}

/**
 * The fields are set before the first change detection, so the input already has its form, name
 * and type when it starts. The field returned is the first input element of the page.
 */
function open(fields: Partial<Page> = {}) {
  const fixture = TestBed.createComponent(Page);
  Object.assign(fixture.componentInstance, fields);
  fixture.detectChanges();
  const host: HTMLElement = fixture.nativeElement;
  return { fixture, page: fixture.componentInstance, host, field: host.querySelector('input')! };
}

/**
 * Setting the value by script fires no event, so the forms would not learn of it without the one
 * sent here.
 */
function type(field: HTMLInputElement, text: string): void {
  field.value = text;
  field.dispatchEvent(new Event('input'));
}

// Vitest calls a function returned from beforeEach as clean-up, and a spy is a function: void
// keeps it from being returned.
beforeEach(() => void vi.spyOn(console, 'log').mockReturnValue(undefined));

it('edits the control of a form, or a value of its own', async () => {
  const { fixture, page, host, field } = open();
  expect(field.value).toBe('secret');
  type(field, 'new');
  expect(page.form.value.key).toBe('new');

  // ngModel writes its first value asynchronously, after the change detection in open.
  await fixture.whenStable();
  const own = host.querySelector<HTMLInputElement>('.model input')!;
  expect(own.value).toBe('first');
  type(own, 'second');
  expect(page.value).toBe('second');
});

it('takes the comma of a number for a point: 12,5 is not 125', () => {
  const { page, field } = open({ type: 'number' });
  field.select();
  // An event made by script inserts nothing itself. The text arrives only because the input
  // cancels the event and inserts 12.5 into the selection, which in turn updates the control.
  field.dispatchEvent(new InputEvent('beforeinput', { data: '12,5', cancelable: true }));
  expect(page.form.value.key).toBe('12.5');
});

it('forgets its error and the message of the form with any change in the form', () => {
  const ui = TestBed.inject(UiService);
  ui.errors = { key: 'too short', image: 'missing', message: 'too short' };
  const { page } = open();
  // The change is made in image, yet the error of key goes, along with the shared message. The
  // error of image stays, since this input clears only its own.
  page.form.controls.image.setValue('x');
  expect(ui.errors).toEqual({ image: 'missing' });
});

it('says that Enter was released in a single line, not in a text area', () => {
  const enter = () => new KeyboardEvent('keyup', { key: 'Enter', bubbles: true });
  const line = open();
  line.field.dispatchEvent(enter());
  expect(line.page.entered).toBe(1);
  const area = open({ type: 'textarea' });
  area.host.querySelector('textarea')!.dispatchEvent(enter());
  expect(area.page.entered).toBe(0);
});

it('shows the password only in the modern look, and only when asked', () => {
  expect(open({ type: 'password' }).host.querySelector('[aria-pressed]')).toBeNull();
  const { fixture, host, field } = open({ type: 'password', modern: true });
  const button = host.querySelector<HTMLElement>('[aria-pressed]')!;
  expect([field.type, button.ariaPressed]).toEqual(['password', 'false']);
  button.click();
  fixture.detectChanges();
  expect([field.type, button.ariaPressed]).toEqual(['text', 'true']);
});

it('hands over a chosen file and stands a form that remembers the choice', async () => {
  const { page, field } = open({ type: 'file', name: 'image' });
  const choice = new DataTransfer();
  choice.items.add(
    new File([new Uint8Array([1, 2, 3])], 'house.png', { type: 'image/png', lastModified: 5 }),
  );
  // Assigning files fires no change event either, so it follows by hand.
  field.files = choice.files;
  field.dispatchEvent(new Event('change'));
  // The file is read asynchronously, and the event comes when the reader is done.
  await vi.waitFor(() => expect(page.file).toBeDefined());
  // The bytes 1, 2, 3 are AQID in base64. The name is that of the input, not house.png.
  expect(page.file).toEqual({
    contents: 'AQID',
    size: 3,
    name: 'image',
    type: 'image/png',
    lastModified: 5,
  });
  // Browsers put a made-up path before the file name, so only the end of the value is known.
  expect(page.form.value.image).toContain('house.png');
  // The form now holds that path. Writing it into a new file field would throw, which is why the
  // input does not bind such a field.
  expect(() => open({ type: 'file', name: 'image', form: page.form })).not.toThrow();
});
