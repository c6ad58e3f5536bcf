/*
 * Draws one sample form twice, with modern on and off, to compare the looks. Each look has its own
 * descriptor list and a form built from it, so input in one does not reach the other. The button
 * in the form passes that same pair to checkErrors.
 */
import { Component, inject } from '@angular/core';
import { UiService } from '../../core/ui/ui.service';
import { buildForm, type InputDescriptor } from '../base/forms';
import { FormComponent } from '../form/form.component';

/**
 * A function rather than a constant, so that each call returns fresh descriptor objects. Names tie
 * fields together: address refers to mode and the value direct, while mode starts as cloud. The
 * default of key has 4 characters against a minLength of 64.
 */
const inputs = (): InputDescriptor[] => [
  { name: 'heading', type: 'title', title: 'Сервер' },
  { name: 'name', title: 'Название', required: true, defaultValue: 'Дом у леса' },
  {
    name: 'key',
    type: 'password',
    title: 'Ключ шифрования',
    minLength: 64,
    description: 'Ключ стоит на наклейке снизу сервера.',
    defaultValue: '4f1c',
  },
  { name: 'token', type: 'text_button', title: 'Код с наклейки', button_title: 'Скан', readonly: true },
  {
    name: 'mode',
    type: 'select',
    title: 'Подключение',
    items: [
      { id: 'cloud', title: 'Через облако' },
      { id: 'direct', title: 'Напрямую' },
    ],
    defaultValue: 'cloud',
  },
  { name: 'address', title: 'Адрес сервера', visibleField: 'mode', visibleFieldValue: 'direct' },
  { name: 'period', type: 'calendar', title: 'Период' },
  { name: 'camera', type: 'checkbox', title: 'Камеры напрямую', defaultValue: true },
  { name: 'quality', type: 'number', title: 'Поток, кбит/с', visibleField: 'camera', defaultValue: '2048' },
  { name: 'hint', type: 'label', text: 'Сервер ответит в течение минуты.' },
  { name: 'help', type: 'html', text: 'Подробнее — <a href="https://example.com">на сайте</a>.' },
  { name: 'check', type: 'button', title: 'Проверить связь' },
];

@Component({
  selector: 'app-form-section',
  imports: [FormComponent],
  template: `
    @for (look of looks; track look.modern) {
      <app-form
        class="panel"
        [modern]="look.modern"
        [inputs]="look.inputs"
        [form]="look.form"
        [showDescription]="true"
        (onClickButton)="ui.checkErrors(look.form, look.inputs)"
      />
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(300px, 1fr));
      gap: 16px;
      align-items: start;
    }
  `,
})
export class FormSectionComponent {
  protected readonly ui = inject(UiService);
  protected readonly looks = [true, false].map((modern) => {
    // The same list must go to buildForm and into the result, because the template later hands
    // both to the form component and to checkErrors.
    const list = inputs();
    return { modern, inputs: list, form: buildForm(list, 'defined') };
  });
}
