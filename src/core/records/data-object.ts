import { copyFields } from '../helpers/copy-fields';

/*
 * Records made from the plain objects of the hub: they take over every field, also those that nobody here knows.
 * Subclasses declare their fields without an initial value (`name!: string`): one would overwrite what was copied.
 */

export class DataObject {
  constructor(fields?: object | null) {
    copyFields(this, fields);
  }
}

/** Knows the list, or the record, that it stands in. */
export class ChildRecord<Parent = unknown> {
  parent: Parent;

  constructor(parent: Parent, fields?: object | null) {
    copyFields(this, fields);
    this.parent = parent;
  }
}

export class UpdatableRecord extends DataObject {
  update1(fields: object): void {
    copyFields(this, fields);
  }
}
