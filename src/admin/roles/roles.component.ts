/*
 * Switches between the list of roles and the editor of one, and connects both to the hub through a
 * RecordEditor. Opening a role first rebuilds the form's fields from the rights the hub knows,
 * then fills them; saving turns the fields back into a params object. The editor passes the hub's
 * new list on through the frames, so this component does not set its roles itself.
 */
import { Component, Input } from '@angular/core';
import { FormControl } from '@angular/forms';
import { BaseComponent } from '../../ui-kit/base/base.component';
import type { InputDescriptor } from '../../ui-kit/base/forms';
import { ListComponent } from '../../ui-kit/list/list.component';
import { RecordEditor } from '../record-editor';
import { RoleEditComponent } from './role-edit.component';
import { Role, RoleList, type RolesPayload } from './role-list';

/** What users may do, by role. */
@Component({
  selector: 'app-roles',
  imports: [ListComponent, RoleEditComponent],
  template: `
    @if (frames.getVisible('roles')) {
      <app-list
        appearance="settings"
        categoryLeftIcon="arrow_right"
        categoryIconDefault="settings-users"
        [class]="movement('roles')"
        [categories]="roles.items"
        [items]="false"
        [fullWidth]="true"
        [addTitle]="ui.lcl.roles.add"
        (onAdd)="onAdd()"
        (onSelectCategory)="edit($event)"
        (onDeleteCategory)="delete($event)"
      />
    }
    @if (frames.getVisible('roleEdit') && editor) {
      <app-role-edit
        [class]="movement('roleEdit')"
        [editor]="editor"
        (onDelete)="delete(editor.selected!, true)"
      />
    }
  `,
  styleUrl: '../../ui-kit/base/pages.css',
})
export class RolesComponent extends BaseComponent {
  @Input({ required: true }) roles!: RoleList;

  protected editor?: RecordEditor<Role, RolesPayload>;

  override onInit(): void {
    const inputs: InputDescriptor[] = [
      { name: 'id', hidden: true },
      { name: 'name', title: this.ui.lcl.roles.name, required: true },
    ];
    const pages = { list: 'roles', editor: 'roleEdit', data: 'roles-data', name: 'name' } as const;
    this.editor = new RecordEditor<Role, RolesPayload>(this.ui, pages, inputs, this.createForm(inputs), {
      load: () => this.socket.getUserRoles(),
      save: (role) => this.socket.saveRole(role),
      read: (reply) => new RoleList(reply).items,
      // id and name come last, so a right with either code cannot overwrite them.
      values: ({ id, name, params }) => ({ ...params, id, name }),
      body: ({ name, ...values }) => {
        // Read at each save, so the current roles input counts; headings have no value to send.
        const rights = this.roles.functions.filter(({ type }) => type !== 'title');
        // null, which an untouched field has after a reset, becomes undefined, which JSON leaves
        // out; false and 0 are kept.
        return {
          name,
          params: Object.fromEntries(rights.map(({ code }) => [code, values[code] ?? undefined])),
        };
      },
    });
  }

  /** An update of the hub, or a plugin, brings rights of its own. */
  private updateRights({ inputs, form }: RecordEditor<Role, RolesPayload>): void {
    const rights = this.roles.functions.map(({ code, name, type = 'checkbox' }) => ({
      name: code,
      title: name,
      type,
    }));
    // The array is changed in place because the editor and its form component hold the same one;
    // starting at index 2 keeps id and name.
    inputs.splice(2, Infinity, ...rights);
    for (const { name } of rights) {
      // Without emitEvent false, each added control would mark the record as changed. Controls of
      // rights that are gone remain, but body() reads only the current codes.
      if (!form.contains(name)) form.addControl(name, new FormControl(), { emitEvent: false });
    }
  }

  override onAdd(): void {
    if (this.frames.subFrameCurrent === 'roles') this.edit({ item: new Role(this.roles, {}) });
  }

  override onSave(): void {
    if (this.frames.subFrameCurrent === 'roleEdit') void this.save();
  }

  /** The rights are those that the hub knows; an opened role can be saved at once. */
  protected edit({ item }: { item: Role }): void {
    // Must precede open(), whose reset reaches only controls that exist.
    this.updateRights(this.editor!);
    this.editor!.open(item, item.name || this.ui.lcl.roles.add, true);
  }

  protected async save(): Promise<void> {
    await this.editor!.save(this.roles.items);
  }

  protected async delete(role: Role, fromEditor = false): Promise<void> {
    await this.editor!.delete(role, (id) => this.socket.deleteRole(id), fromEditor);
  }

  goBack(): boolean {
    return this.editor!.goBack();
  }
}
