import { Component, Input } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import { BaseComponent } from '../../ui-kit/base/base.component';
import { CheckboxComponent } from '../../ui-kit/checkbox/checkbox.component';
import { exposureRows, type Assistant, type ExposureRow } from './exposure-rows';

/** Which devices an assistant may see. Each choice is saved at once. */
@Component({
  selector: 'app-exposure',
  imports: [CheckboxComponent],
  template: `
    @let texts = ui.lcl[assistant];
    <div class="intro">
      <h2>{{ texts.devices }}</h2>
      <p>{{ texts.devices_description }}</p>
    </div>
    @if (rows.length) {
      <div role="group" [attr.aria-label]="texts.devices">
        @for (row of rows; track row.id) {
          <app-checkbox
            [modern]="true"
            [form]="form"
            [key]="'' + row.id"
            [title]="row.name"
            (onClick)="save(row)"
          />
        }
      </div>
      <p class="note">{{ texts.autosave }}</p>
    } @else if (ui.devices?.drivers?.length) {
      <p class="note">{{ ui.names.noDevicesYet }}</p>
    }
  `,
  styleUrl: './exposure.component.css',
})
export class ExposureComponent extends BaseComponent {
  @Input({ required: true }) assistant!: Assistant;

  protected rows: ExposureRow[] = [];
  protected form: FormGroup = this.createForm([]);

  override onInit(): void {
    // The header has had its turn in this pass, and looks at what is loading.
    this.after(0, () => (this.ui.loading = 0));
    this.fill();
    // Whoever is faster than the hub sees the devices as soon as they are there.
    this.listen(this.ui.deviceSub(), () => {
      if (!this.rows.length) this.fill();
    });
  }

  private fill(): void {
    this.rows = this.rowsOfNow();
    this.form = this.createForm(
      this.rows.map(({ id, value }) => ({ name: String(id), defaultValue: value })),
    );
  }

  private rowsOfNow(): ExposureRow[] {
    const { devices } = this.ui;
    return devices ? exposureRows(devices, this.assistant, this.ui.checkServerVersion('>=1.1.256')) : [];
  }

  protected async save({ id, ident }: ExposureRow): Promise<void> {
    const { assistant } = this;
    const value: unknown = this.form.controls[id].value;
    this.ui.incLoading(assistant);
    try {
      await this.socket.saveDevice(id, { ident, params: { [assistant]: value } });
      // The devices may have come anew since the page was opened.
      const row = this.rowsOfNow().find((now) => now.id === id);
      if (row) row.params[assistant] = value;
    } catch (error) {
      if (!error) this.ui.tellUnanswered();
      console.log(`${assistant}->${ident}`, (error as Error)?.message);
    } finally {
      this.ui.stopLoading(null, assistant);
    }
  }
}
