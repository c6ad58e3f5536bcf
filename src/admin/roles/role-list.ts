import { ChildRecord, DataObject } from '../../core/records/data-object';

export class Role extends ChildRecord<RoleList> {
  /** A new role has none. */
  id?: number;
  name!: string;
  /** The value of each right, by its code. */
  params?: Record<string, unknown>;
}

/** A right that the hub knows. */
export class RoleFunction extends ChildRecord<RoleList> {
  code!: string;
  name!: string;
  /** The kind of its control, a checkbox without one; "title" is a heading. */
  type?: string;
}

export interface RolesPayload {
  items?: object[] | null;
  functions?: object[] | null;
}

/** The roles by name, and the rights in the hub's order. */
export class RoleList extends DataObject {
  items: Role[] = [];
  functions: RoleFunction[] = [];

  constructor(payload?: RolesPayload | null) {
    super();
    this.update(payload);
  }

  update(payload?: RolesPayload | null): void {
    this.items = (payload?.items ?? []).map((role) => new Role(this, role));
    this.items.sort((a, b) => (a.name ?? '').localeCompare(b.name ?? ''));
    this.functions = (payload?.functions ?? []).map((right) => new RoleFunction(this, right));
  }
}
