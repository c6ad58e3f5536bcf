/*
 * Lists the hub's users, filters and pages them, and opens one in an editor. The users input feeds
 * updateList, which builds the shown page from the list, the filter and the page number. onInit
 * hands the inputs and the hub calls to a RecordEditor, so edit, save, delete and goBack work only
 * after it. Saving the signed-in user's own record also brings the stored server record up to date
 * and connects again.
 */
import { Component, Input } from '@angular/core';
import { randomHex } from '../../core/link/envelope';
import { changeServers } from '../../core/servers/stored-servers';
import { BaseComponent } from '../../ui-kit/base/base.component';
import { SECRET, type InputDescriptor } from '../../ui-kit/base/forms';
import { FilterComponent, type FilterApplyEvent } from '../../ui-kit/filter-panel/filter.component';
import { ListComponent } from '../../ui-kit/list/list.component';
import { paged, type Paged } from '../paging';
import { RecordEditor } from '../record-editor';
import type { RoleList } from '../roles/role-list';
import { UserEditComponent } from './user-edit.component';
import { filterUsers, type UserFilter } from './user-filter';
import { User, UserList } from './user-list';

/**
 * Serves as both minLength and maxLength of the key, so the form takes no other length.
 */
const KEY_LENGTH = 64;

/** Who may use the hub. */
@Component({
  selector: 'app-users',
  imports: [FilterComponent, ListComponent, UserEditComponent],
  templateUrl: './users.component.html',
  styleUrl: '../../ui-kit/base/pages.css',
})
export class UsersComponent extends BaseComponent {
  protected editor?: RecordEditor<User, object[]>;
  protected filterMode = false;
  protected readonly filterInputs: InputDescriptor[] = [
    { name: 'name', title: this.ui.lcl.users.name },
    { name: 'login', title: this.ui.lcl.users.login },
  ];
  protected readonly filterForm = this.createForm(this.filterInputs);
  protected shown: Paged<User> = { items: [], page: 1, pages: 0 };

  private list!: UserList;
  private filter: UserFilter = {};
  /**
   * One object for the whole life of the page: describe puts it among the editor's inputs and the
   * roles setter replaces its items, so roles that come after onInit still get there.
   */
  private readonly roleInput: InputDescriptor = {
    name: 'roles',
    type: 'select',
    title: this.ui.lcl.users.roles,
    multi: true,
    required: true,
    items: [],
  };

  @Input({ required: true })
  set users(users: UserList) {
    this.list = users;
    this.updateList();
  }

  /** They may come after the users. */
  @Input()
  set roles(roles: RoleList | undefined) {
    this.roleInput.items = roles?.items.map(({ id, name }) => ({ id, title: name })) ?? [];
  }

  override onInit(): void {
    const inputs = this.describe();
    const pages = { list: 'users', editor: 'userEdit', data: 'users-data', name: 'login' } as const;
    this.editor = new RecordEditor<User, object[]>(this.ui, pages, inputs, this.createForm(inputs), {
      load: () => this.socket.getUsers(),
      save: (user) => this.saveUser(user),
      read: (reply) => new UserList(reply).items,
      // Reads just the fields that have an input: where describe leaves out the roles, they are
      // not read either.
      values: (user) => Object.fromEntries(inputs.map(({ name }) => [name, user[name as keyof User]])),
      // Only null becomes undefined; false and an empty text are kept, so a cleared checkbox
      // remains false.
      body: (values) =>
        Object.fromEntries(Object.entries(values).map(([name, value]) => [name, value ?? undefined])),
    });
    this.listen(this.frames.toolbarSub(), (button) => {
      if (button === 'filter' && this.frames.subFrameCurrent === 'users') this.filterMode = true;
    });
  }

  // ——— the list

  protected applyFilter({ reset, form }: FilterApplyEvent): void {
    this.filter = form as UserFilter;
    this.filterMode = false;
    this.updateList(reset ? 1 : this.shown.page);
  }

  /**
   * The index counts from 0 and pages from 1: index 2 asks for page 3.
   */
  protected onMore(index: number): void {
    this.updateList(index + 1);
  }

  /**
   * Without an argument it builds the same page number again, so a new list from the hub does not
   * send the user back to page 1.
   */
  private updateList(page = this.shown.page): void {
    this.frames.table.settings.users.isFiltered = Boolean(this.filter.name || this.filter.login);
    this.shown = paged(filterUsers(this.list.items, this.filter), page, this.ui.usersLimit);
  }

  // ——— one of them

  override onAdd(): void {
    if (this.frames.subFrameCurrent !== 'users') return;
    // Halved because a byte takes two hexadecimal characters: 32 bytes give the 64 that the form
    // demands.
    this.edit({ item: new User(this.list, { key: randomHex(KEY_LENGTH / 2), is_active: true }) });
  }

  override onSave(): void {
    if (this.frames.subFrameCurrent === 'userEdit') void this.save();
  }

  /** Somebody who may not come in can be let in at once. */
  protected edit({ item }: { item: User }): void {
    this.editor!.open(item, item.login || this.ui.lcl.users.add, !item.is_active);
  }

  protected async save(): Promise<void> {
    await this.editor!.save(this.list.items);
  }

  /**
   * The editor gets the hub's answer itself, with its failure, and does not wait for keepAccess.
   * That branch has a catch of its own, or a refused save would also show up there as an unhandled
   * rejection.
   */
  private saveUser(user: Partial<User>): Promise<object[]> {
    const isOwn = user.id === this.socket.authenticatedUserId;
    const answer = this.socket.saveUser<object[]>(user);
    if (isOwn) answer.then(() => this.keepAccess(user)).catch(() => undefined);
    return answer;
  }

  /** Whoever changes his own login or keys goes on with them: with the old ones the hub would not let him in again. */
  private async keepAccess({ login: email, key, auth_key }: Partial<User>): Promise<void> {
    const { servers } = this.ui;
    const record = servers.default;
    if (!record) return;
    // Without cloudCryptoEx, or without an auth_key, false is spread below. That adds nothing, and
    // the stored cloudCryptoKey stays as it was.
    const isStrong = record.cloudCryptoEx && auth_key !== undefined;
    const access = { email, key, ...(isStrong && { cloudCryptoKey: auth_key }) };
    // A change of the name or the roles alone leaves these values equal, and then there is no new
    // connection.
    if (Object.entries(access).every(([name, value]) => record[name as keyof typeof access] === value))
      return;
    // The record has to be changed before setServer, so that the new connection finds the new
    // values.
    await changeServers(this.storage, servers, () => servers.edit(record, access));
    this.ui.setServer();
  }

  protected async delete(user: User, fromEditor = false): Promise<void> {
    await this.editor!.delete(user, (id) => this.socket.deleteUser(id), fromEditor);
  }

  goBack(): boolean {
    return this.editor!.goBack();
  }

  private describe(): InputDescriptor[] {
    const { users } = this.ui.lcl;
    return [
      { name: 'id', hidden: true },
      { name: 'name', title: users.name },
      { name: 'login', title: users.login, required: true },
      {
        ...SECRET,
        name: 'key',
        title: users.key,
        required: true,
        minLength: KEY_LENGTH,
        maxLength: KEY_LENGTH,
      },
      { ...SECRET, name: 'auth_key', title: users.auth_key },
      { name: 'is_admin', type: 'checkbox', title: users.is_admin },
      { name: 'is_active', type: 'checkbox', title: users.is_active },
      { name: 'read_only', type: 'checkbox', title: users.read_only },
      ...(this.ui.checkServerVersion('>=1.1.201') ? [this.roleInput] : []),
    ];
  }
}
