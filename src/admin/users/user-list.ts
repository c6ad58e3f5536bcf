import { ChildRecord, DataObject } from '../../core/records/data-object';

export class User extends ChildRecord<UserList> {
  /** A new user has none. */
  id?: number;
  name?: string;
  login!: string;
  /** 64 characters. */
  key!: string;
  auth_key?: string;
  is_admin?: boolean;
  is_active?: boolean;
  read_only?: boolean;
  /** The ids of the user's roles. */
  roles?: number[];

  get displayName(): string {
    return this.name || this.login || '';
  }

  get disabled(): boolean {
    return !this.is_active;
  }
}

/** Who may use the hub, by name. */
export class UserList extends DataObject {
  items: User[] = [];

  constructor(users?: object[] | null) {
    super();
    this.update(users);
  }

  update(users?: object[] | null): void {
    this.items = (users ?? []).map((user) => new User(this, user));
    this.items.sort((a, b) => a.displayName.localeCompare(b.displayName));
  }
}
