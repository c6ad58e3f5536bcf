/*
 * Holds the sample records and handlers for the list demo: zones with devices, users, rules, a
 * settings menu and a table. The handlers work on plain component state: toggle flips a flag on
 * the clicked record itself and reports through note, which keeps a short running log. Menu names
 * are looked up in the UI service whenever they are read, not copied at the start.
 */
import { Component, inject } from '@angular/core';
import { UiService } from '../../core/ui/ui.service';
import { DeleteButtonComponent } from '../delete-button/delete-button.component';
import { ListComponent } from '../list/list.component';
import type { ListCategory, ListCategoryClickEvent, ListItem } from '../list/list-records';
import { PaginationComponent } from '../pagination/pagination.component';

/**
 * One row of a category. The samples put HTML into text, with b and br, while value and date are
 * filled only for the table, whose columns refer to them by key.
 */
interface Device extends ListItem {
  name: string;
  text?: string;
  disabled?: boolean;
  running?: boolean;
  value?: string;
  date?: string;
}

/**
 * A category that may carry rows. The rules below leave devices out altogether, and the wardrobe
 * zone has an empty array, so code reading it must accept both.
 */
interface Zone extends ListCategory {
  icon?: string;
  color?: string;
  text?: string;
  disabled?: boolean;
  busy?: boolean;
  devices?: Device[];
}

const WARNING = 'status-marker-warning';

/** Categories with rows, a menu, settings and a table; "#kit/list-long" shows how it goes with 1000. */
@Component({
  selector: 'app-list-section',
  imports: [DeleteButtonComponent, ListComponent, PaginationComponent],
  templateUrl: './list-section.component.html',
  styles: `
    .aside {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(280px, 1fr));
      gap: 24px 16px;
      align-items: start;
      margin: 24px 0;
    }

    .row {
      display: flex;
      flex-wrap: wrap;
      gap: 16px;
      align-items: center;
    }

    app-delete-button {
      width: 200px;
    }
  `,
})
export class ListSectionComponent {
  protected readonly ui = inject(UiService);

  protected log = '';
  protected page = 2;

  /**
   * Device ids run on from zone to zone, 1 to 6, so none repeats here. Between them the zones
   * cover expanded, warning, error, disabled with no rows, and busy.
   */
  protected readonly zones: Zone[] = [
    {
      id: 1,
      name: 'Кухня',
      icon: 'room-kitchen',
      color: 'room-2-inactive',
      expanded: true,
      statusMarker: WARNING,
      statusTitle: '1: Battery low',
      devices: [
        {
          id: 1,
          name: 'Floor lamp',
          text: 'Zigbee, <b>45%</b>',
          icon: 'table_lamp',
          iconColor: 'room-2-inactive',
        },
        {
          id: 2,
          name: 'Датчик протечки под раковиной, у самой дальней стены',
          text: 'Батарея разряжена<br>Последняя связь вчера',
          icon: 'leak',
          iconColor: 'room-2-inactive',
          statusMarker: WARNING,
          statusTitle: 'Battery low',
        },
        { id: 3, name: 'Socket', text: 'Off', icon: 'socket', iconColor: 'room-2-inactive', disabled: true },
      ],
    },
    {
      id: 2,
      name: 'Living room',
      icon: 'room-living',
      color: 'room-3-inactive',
      statusMarker: 'status-marker-error',
      devices: [
        { id: 4, name: 'Air conditioner', text: '21.4 °C', icon: 'ac_unit', running: true },
        { id: 5, name: 'Speaker', text: 'Offline', icon: 'speaker', statusMarker: 'status-marker-error' },
      ],
    },
    {
      id: 3,
      name: 'Гардеробная с очень длинным названием',
      icon: 'room-wardrobe',
      disabled: true,
      devices: [],
    },
    { id: 4, name: 'Garage', busy: true, devices: [{ id: 6, name: 'Gate', text: 'Closed', icon: 'gates' }] },
  ];

  protected readonly users = [
    { id: 1, name: 'Анна', sessions: 3 },
    { id: 2, name: 'Test user with a rather long display name', sessions: 12, disabled: true },
    { id: 3, name: 'Guest', sessions: 0, statusMarker: WARNING },
  ];

  protected readonly rules: Zone[] = [
    { id: 1, name: 'Свет в прихожей, когда открыта дверь', text: 'После заката' },
    { id: 2, name: 'Close the valve on a leak', text: 'Always' },
    { id: 3, name: 'Open the gate', text: 'When the car comes home', busy: true },
  ];

  /**
   * The const assertion keeps the ids as literal types, so the compiler can check each one as a
   * key of the menu dictionary. The id also forms the icon name: users gives settings-users.
   */
  protected readonly menu = (['profile', 'users', 'zones', 'devices', 'common', 'updates'] as const).map(
    (id) => {
      // Inside the getter below, this would be the menu entry and not the component, so the
      // service is captured first.
      const { ui } = this;
      return {
        id,
        icon: `settings-${id}`,
        // A getter, because a plain field would keep the text from construction even if ui.lcl
        // changed afterwards.
        get name(): string {
          return ui.lcl.menu[id];
        },
      };
    },
  );
  /**
   * Index 4 is common. It depends on the order of the ids above and must be initialized after
   * menu.
   */
  protected current = this.menu[4];

  /**
   * Each key in itemFields names a property of the devices, and the widths add up to 100%.
   */
  protected readonly table: Zone[] = [
    {
      name: 'Meters',
      expanded: true,
      itemMinWidth: '640px',
      itemFields: [
        { key: 'name', name: 'Meter', width: '50%' },
        { key: 'value', name: 'Value', width: '25%' },
        { key: 'date', name: 'Date', width: '25%' },
      ],
      devices: [
        { id: 1, name: 'Cold water', value: '128.4 m³', date: '12.05.2025' },
        {
          id: 2,
          name: 'Electricity, day and night together, with the garage',
          value: '20 418 kWh',
          date: '12.05.2025',
        },
      ],
    },
  ];

  /**
   * Writes to the record in place. With last_state true the category becomes hidden, with false it
   * becomes visible.
   */
  protected toggle({ item, last_state }: ListCategoryClickEvent<Zone>): void {
    item.visible = !last_state;
    this.note(`select ${item.name}`);
  }

  protected note(what: string): void {
    // Keeps the last 200 characters, so the oldest text drops off first and the cut may fall
    // inside an entry.
    this.log = `${this.log} ${what};`.slice(-200);
  }
}
