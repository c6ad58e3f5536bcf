/*
 * Holds a user's sign-ins and derives the texts that describe them. An update builds new session
 * records from plain objects, each with the list as its parent, and replaces the previous array.
 * The getters compute from the copied fields on every read, so they follow later changes to a
 * session.
 */
import { dateText } from '../helpers/dates';
import { ChildRecord, DataObject } from './data-object';

/** One sign-in of a user on a client, as the hub keeps it. */
export class UserSession extends ChildRecord<UserSessionList> {
  id!: number;
  user_id!: number;
  is_active?: boolean;
  deleted_at?: string | null;
  device?: string;
  device_type?: string;
  device_id?: string;
  os?: string;
  os_version?: string | null;
  browser?: string;
  browser_version?: string;
  user_agent?: string;
  ip_address?: string;
  client_version?: string;
  created_at?: string | number | null;
  last_connected_at?: string | number | null;
  icon?: string;
  /** The hub is switching or deleting it. */
  loading?: boolean;

  get disabled(): boolean {
    return !this.is_active;
  }

  get visible_device(): string {
    return this.device ?? '';
  }

  get visible_os(): string {
    const { os } = this;
    // Hubs write null for what they do not know.
    const version = this.os_version ?? '';
    const saysNothing = ['unknown', 'iOS'].includes(version) || version.includes('mac-os-x-');
    // An os equal to the device is left out, since display_name already shows the device: device
    // and os 'iPhone' with version '17.1' give '17.1'.
    return [os === this.device ? '' : os, saysNothing ? '' : version].filter(Boolean).join(' ');
  }

  get visible_browser(): string {
    const { browser, browser_version } = this;
    const name = browser === 'Unknown' ? '' : browser;
    return [name, browser_version === '0' ? '' : browser_version].filter(Boolean).join(' ');
  }

  get display_name(): string {
    const client = `VESK ${this.client_version || '???'}`;
    return `${client} / ${this.visible_device} / ${this.visible_os} ${this.visible_browser}`;
  }

  /** When it was last connected: the day, and the time if that is today. */
  get lastConnection(): { date: string; time: string } {
    const { last_connected_at } = this;
    // Has to come before the Date is made: new Date(null) would be the start of 1970.
    if (last_connected_at === undefined || last_connected_at === null) return { date: '', time: '' };
    const last = new Date(last_connected_at);
    const date = dateText(last, 'dd.MM.yyyy');
    return { date, time: date === dateText(new Date(), 'dd.MM.yyyy') ? dateText(last, 'HH:mm') : '' };
  }
}

export class UserSessionList extends DataObject {
  items: UserSession[] = [];

  constructor(sessions?: object[] | null) {
    super();
    this.update(sessions);
  }

  update(sessions?: object[] | null): void {
    // Earlier sessions are not reused: one held elsewhere keeps its old fields, and its loading
    // flag is not carried over.
    this.items = (sessions ?? []).map((session) => new UserSession(this, session));
  }
}
