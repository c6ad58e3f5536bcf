/*
 * Shows the text input in its various types and states, in two columns that differ only in modern.
 * One array describes the fields, and both the template and the form group are made from it, so a
 * field is added in one place. The two columns share the form controls, the model value and the
 * note of the last event.
 */
import { Component } from '@angular/core';
import { FormControl, FormGroup, FormsModule } from '@angular/forms';
import { InputComponent } from '../input/input.component';

@Component({
  selector: 'app-input-section',
  imports: [FormsModule, InputComponent],
  template: `
    <div class="columns">
      @for (modern of [true, false]; track modern) {
        <div class="panel">
          @for (field of fields; track field.name) {
            <app-input
              [modern]="modern"
              [form]="form"
              [name]="field.name"
              [type]="field.type"
              [title]="field.title"
              [description]="field.description"
              [placeholder]="field.placeholder"
              [readonly]="field.readonly"
              [rows]="3"
              [error]="field.error"
              (onEnter)="last = 'enter'"
              (onFileSelected)="last = $event.type + ' ' + $event.size"
            />
          }
          <app-input
            title="Model"
            inputmode="numeric"
            textAlign="right"
            [maxlength]="4"
            [modern]="modern"
            [(ngModel)]="value"
          />
          <p>{{ value }} {{ last }}</p>
        </div>
      }
    </div>
  `,
  styles: `
    .columns {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(300px, 1fr));
      gap: 16px;
      align-items: start;
    }

    .panel {
      display: grid;
      gap: 20px;
      padding: 16px;
      border-radius: 17px;
      background: var(--secondary-background);
    }
  `,
})
export class InputSectionComponent {
  /**
   * Bound through ngModel in both columns, outside the form group, so a change in one column
   * reaches the other.
   */
  protected value = '42';
  /**
   * Holds the latest event only: the word enter, or the type and size of a selected file, such as
   * "image/png 2048".
   */
  protected last = '';
  /**
   * The cast gives all entries one shape with optional keys, so the template may read error or
   * rows of text that an entry leaves out and gets undefined.
   */
  protected readonly fields = [
    { name: 'server', type: 'text', title: 'Название сервера', value: 'Дом у леса' },
    { name: 'key', type: 'text', title: 'Encryption key', value: '4f1c', error: true },
    {
      name: 'password',
      type: 'password',
      title: 'Password',
      value: 'correct horse',
      description: 'At least eight characters, and none that you use elsewhere.',
    },
    { name: 'email', type: 'email', title: 'Email', value: '', placeholder: 'anna@example.com' },
    { name: 'token', type: 'text', title: 'Read-only', value: 'a81b-22', readonly: true },
    { name: 'note', type: 'textarea', title: 'Заметка', value: 'Полить цветы' },
    { name: 'image', type: 'file', title: 'Изображение', value: '' },
  ] as {
    name: string;
    type: string;
    title: string;
    value: string;
    description?: string;
    placeholder?: string;
    readonly?: boolean;
    error?: boolean;
  }[];
  /**
   * Must stand after fields, because initializers run in order. Each name becomes a control
   * holding its value, so server starts as "Дом у леса". Names have to be unique: a repeated one
   * would overwrite the earlier control and also clash as the track key.
   */
  protected readonly form = new FormGroup(
    Object.fromEntries(this.fields.map(({ name, value }) => [name, new FormControl(value)])),
  );
}
