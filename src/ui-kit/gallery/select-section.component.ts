/*
 * Draws the same six selects in three looks, so that they can be compared side by side. All panels
 * share one form group and one theme field, so a choice made in one look applies to the others
 * too. The selects with a key write to the form; the theme select passes its value in and takes it
 * back by event, and the read-only one has a fixed value.
 */
import { Component } from '@angular/core';
import { FormControl, FormGroup } from '@angular/forms';
import { SelectComponent } from '../select/select.component';

@Component({
  selector: 'app-select-section',
  imports: [SelectComponent],
  template: `
    @for (look of looks; track look.name) {
      <div class="panel">
        <app-select
          title="Тема"
          [modern]="look.modern"
          [settings]="look.settings"
          [items]="themes"
          [hide_clear]="true"
          [value]="theme"
          (onSelect)="theme = $any($event?.id)"
        />
        <app-select
          title="Часовой пояс"
          description="Автоматизации сверяют время с ним."
          key="zone"
          [modern]="look.modern"
          [settings]="look.settings"
          [form]="form"
          [items]="zones"
        />
        <app-select
          title="Комнаты"
          key="rooms"
          [modern]="look.modern"
          [settings]="look.settings"
          [form]="form"
          [items]="rooms"
          [multi]="true"
        />
        <app-select
          title="Сеть Wi-Fi"
          key="wifi"
          [modern]="look.modern"
          [settings]="look.settings"
          [form]="form"
          [items]="networks"
          [manualInput]="{ id: 'wifi_name', placeholder: 'Имя сети' }"
          [error]="!form.value['wifi'] && !form.value['wifi_name']"
        />
        <app-select
          title="Значок"
          key="icon"
          class="icons"
          [modern]="look.modern"
          [settings]="look.settings"
          [form]="form"
          [items]="icons"
        />
        <app-select
          title="Read-only"
          [modern]="look.modern"
          [settings]="look.settings"
          [readOnly]="true"
          [items]="themes"
          value="green"
        />
      </div>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(280px, 1fr));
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
export class SelectSectionComponent {
  /**
   * Kept outside the form and updated from the id of the selected item.
   */
  protected theme = 'dark';
  /**
   * The name serves as the track key, since neither modern nor settings is unique among the three.
   */
  protected readonly looks = [
    { name: 'settings', modern: true, settings: true },
    { name: 'device', modern: true, settings: false },
    { name: 'legacy', modern: false, settings: false },
  ];
  protected readonly themes = [
    { id: 'dark', title: 'Тёмная' },
    { id: 'dark-classic', title: 'Тёмная классическая' },
    { id: 'light', title: 'Светлая' },
    { id: 'green', title: 'Зелёная' },
  ];
  /**
   * Offsets from −12 to +12. Index 0 gives id -12 and "UTC −12", index 12 gives id 0 and "UTC +0".
   * Math.abs drops the hyphen, as the sign is already written. Id 0 is a real choice, so code must
   * not take a falsy id for an empty one.
   */
  protected readonly zones = Array.from({ length: 25 }, (_, index) => ({
    id: index - 12,
    title: `UTC ${index - 12 < 0 ? '−' : '+'}${Math.abs(index - 12)}`,
  }));
  protected readonly rooms = [
    { id: 1, title: 'Кухня', icon: 'room-kitchen' },
    { id: 2, title: 'Спальня', icon: 'room-bedroom' },
    { id: 3, title: 'Кабинет', icon: 'room-office' },
  ];
  protected readonly networks = [
    { id: 'forest', title: 'Forest house' },
    { id: 'guest', title: 'Guests' },
  ];
  /**
   * The icon name doubles as the id, and the items have no title.
   */
  protected readonly icons = 'light,chandelier,table_lamp,sconce,spotlight,socket,fan,heater,kettle,tv'
    .split(',')
    .map((icon) => ({ id: icon, icon }));
  /**
   * Controls are found by the key of each select, and wifi_name by the id of the manual input. The
   * wifi select is marked as an error while both of these are empty, as they are at the start;
   * choosing a network or typing a name clears it. The rooms control begins with the single id 1
   * although its select is multi, and its unknown type also admits an array.
   */
  protected readonly form = new FormGroup({
    zone: new FormControl<number | null>(3),
    rooms: new FormControl<unknown>(1),
    wifi: new FormControl<string | null>(null),
    wifi_name: new FormControl(''),
    icon: new FormControl('light'),
  });
}
