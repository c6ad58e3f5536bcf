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
  os_version?: string;
  browser?: string;
  browser_version?: string;
  user_agent?: string;
  ip_address?: string;
  client_version?: string;
  created_at?: string | number | null;
  last_connected_at?: string | number | null;
  icon?: string;
}

export class UserSessionList extends DataObject {
  items: UserSession[] = [];

  constructor(sessions?: object[] | null) {
    super();
    this.update(sessions);
  }

  update(sessions?: object[] | null): void {
    this.items = (sessions ?? []).map((session) => new UserSession(this, session));
  }
}
