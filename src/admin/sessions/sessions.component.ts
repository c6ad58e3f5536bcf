import { Component, type DoCheck, Input } from '@angular/core';
import { isEmpty } from '../../core/helpers/is-empty';
import type { UserSession } from '../../core/records/user-session-list';
import { BaseComponent } from '../../ui-kit/base/base.component';
import type { InputDescriptor } from '../../ui-kit/base/forms';
import { FilterComponent, type FilterApplyEvent } from '../../ui-kit/filter-panel/filter.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { LayerDirective } from '../../ui-kit/layer/layer.directive';
import { ListComponent } from '../../ui-kit/list/list.component';
import { LoaderComponent } from '../../ui-kit/loader/loader.component';
import { LoaderLiteComponent } from '../../ui-kit/loader-lite/loader-lite.component';
import { PaginationComponent } from '../../ui-kit/pagination/pagination.component';
import { SwitcherComponent } from '../../ui-kit/switcher/switcher.component';
import { paged } from '../paging';
import { untilAnswered } from '../until-answered';
import type { UserList } from '../users/user-list';
import {
  SELECTS,
  sessionDescription,
  sessionGroups,
  sessionOptions,
  type SessionFilter,
  type SessionGroup,
} from './session-groups';

const SINCE = '>=1.1.240';
/** The users come beside the sessions: so long (ms) they are waited for. */
const PATIENCE = 5000;

/** Where users are signed in; who may can switch a session off, or end it. */
@Component({
  selector: 'app-sessions',
  imports: [
    FilterComponent,
    LayerDirective,
    ListComponent,
    LoaderComponent,
    LoaderLiteComponent,
    PaginationComponent,
    SvgIconComponent,
    SwitcherComponent,
  ],
  templateUrl: './sessions.component.html',
  styleUrl: './sessions.component.css',
  host: {
    '(document:pointerdown)': 'closeMenusOutside($event)',
  },
})
export class SessionsComponent extends BaseComponent implements DoCheck {
  /** Whose sessions; -1 for those of all users. */
  @Input() user_id = -1;
  @Input() appearance: 'default' | 'page' | 'settings' = 'default';

  protected userSessions: (SessionGroup & { rows: (UserSession & { description?: string })[] })[] = [];
  protected loading = false;
  protected canDelete = false;
  protected canActivate = false;
  protected page = 1;
  protected pages = 0;
  protected filterMode = false;
  protected readonly filterInputs = this.describe();
  protected readonly form = this.createForm(this.filterInputs);
  protected readonly toggleButtons = [{ value: false }, { value: true }];
  protected openMenu?: UserSession;

  protected isPatient = true;

  private filter: SessionFilter = {};
  private users?: UserList;
  /** Something has changed since the list was asked for. */
  private isStale = false;
  private ended = false;
  /** By id: the sessions that the hub is changing. */
  private readonly changing = new Set<number>();

  override onInit(): void {
    this.canDelete = this.ui.checkUserRoleFunction('delete_sessions', SINCE, true);
    this.canActivate = this.ui.checkUserRoleFunction('activate_sessions', SINCE, true);
    this.listen(this.frames.toolbarSub(), (button) => {
      if (button === 'filter' && this.frames.subFrameCurrent === 'sessions') this.filterMode = true;
    });
    this.listen(this.socket.authSub(), () => void this.reload());
    this.after(PATIENCE, () => (this.isPatient = false));
    void this.reload();
  }

  override onDestroy(): void {
    this.ended = true;
  }

  ngDoCheck(): void {
    if (this.ui.users !== this.users) this.updateUserSessions();
  }

  /** One load after the other, so that the last one knows of all changes. */
  async reload(): Promise<void> {
    this.isStale = true;
    if (this.loading) return;
    this.loading = true;
    try {
      while (this.isStale) {
        this.isStale = false;
        await untilAnswered(
          () => this.ui.getUserSessions(),
          () => !this.ended,
        );
        this.updateUserSessions();
      }
    } catch {
      // Without the right there is nothing to show; anything else has been told.
    } finally {
      this.loading = false;
    }
  }

  updateUserSessions(): void {
    const { force: _, ...fields } = this.filter;
    this.frames.table.settings.sessions.isFiltered = !Object.values(fields).every(isEmpty);
    const sessions = this.ui.sessions?.items ?? [];
    for (const name of SELECTS) {
      const input = this.filterInputs.find((one) => one.name === name)!;
      input.items = sessionOptions(sessions, name);
    }
    const users = (this.users = this.ui.users as UserList | undefined);
    if (!users) return;
    for (const session of sessions) session.loading = this.changing.has(session.id);
    const groups = sessionGroups(users.items, sessions, this.user_id, this.filter);
    const { items, page, pages } = paged(groups, this.page, this.ui.userSessionsLimit);
    Object.assign(this, { page, pages });
    this.userSessions = items.map((group) => ({
      ...group,
      rows: group.sessions.map((one) =>
        Object.assign(one, { description: sessionDescription(one, this.ui.lcl.sessions) }),
      ),
    }));
  }

  protected applyFilter({ reset, form }: FilterApplyEvent): void {
    if (reset) this.page = 1;
    this.filter = form as SessionFilter;
    this.filterMode = false;
    if (this.filter.force) void this.reload();
    else this.updateUserSessions();
  }

  protected onMore(index: number): void {
    this.page = index + 1;
    this.updateUserSessions();
  }

  // ——— what can be done with one

  /** The switch shows what the hub says: it moves when the new list has come. */
  protected async activate(session: UserSession, control?: SwitcherComponent): Promise<void> {
    const { id, is_active } = session;
    control?.writeValue(Boolean(is_active));
    if (!this.canActivate) return;
    await this.change(session, async () => {
      // The hub only turns it round: somebody who was shut out meanwhile would be let in again.
      await this.ui.getUserSessions();
      const now = this.ui.sessions?.items.find((one) => one.id === id);
      if (now && Boolean(now.is_active) === Boolean(is_active)) await this.socket.activateUserSession(id);
    });
  }

  protected async delete(session: UserSession): Promise<void> {
    this.openMenu = undefined;
    if (this.canDelete) await this.change(session, () => this.socket.deleteUserSession(session.id));
  }

  private async change(session: UserSession, work: () => Promise<unknown>): Promise<void> {
    const { id } = session;
    if (this.changing.has(id)) return;
    this.changing.add(id);
    session.loading = true;
    try {
      await work();
    } catch (error) {
      if (!error) this.ui.tellUnanswered();
    }
    this.changing.delete(id);
    session.loading = false;
    await this.reload();
  }

  // ——— menus

  protected onMenuToggle(session: UserSession): void {
    this.openMenu = this.openMenu === session ? undefined : session;
  }

  protected onMenuFocusOut(event: FocusEvent): void {
    const next = event.relatedTarget as Node | null;
    if (next && !(event.currentTarget as Element).contains(next)) this.openMenu = undefined;
  }

  protected closeMenusOutside(event: Event): void {
    if (this.openMenu && !(event.target as Element).closest('.menu')) this.openMenu = undefined;
  }

  /** With a key or Back: the focus goes on from the button. */
  protected closeMenu(opener: HTMLElement): void {
    this.openMenu = undefined;
    opener.focus();
  }

  private describe(): InputDescriptor[] {
    const { about, main, updates, users } = this.ui.lcl;
    const select = (name: string, title: string) => ({ name, title, type: 'select', items: [] });
    return [
      { name: 'name', title: users.name },
      select('version', about.client_version),
      select('browser', 'Browser'),
      select('device', 'Device'),
      select('device_type', 'Device type'),
      select('os', 'OS'),
      { name: 'user_agent', title: 'User Agent' },
      { name: 'ip_address', title: 'IP' },
      {
        ...select('is_active', main.is_active),
        items: [
          { id: 0, title: main.no },
          { id: 1, title: main.yes },
        ],
      },
      { name: 'force', type: 'checkbox', title: updates.force_update },
    ];
  }
}
