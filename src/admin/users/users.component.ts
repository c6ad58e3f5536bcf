import { Component, Input } from '@angular/core';
import { BaseComponent } from '../../ui-kit/base/base.component';
import type { RoleList } from '../roles/role-list';
import type { UserList } from './user-list';

/** Who may use the hub. */
@Component({ selector: 'app-users', template: '' })
export class UsersComponent extends BaseComponent {
  @Input({ required: true }) users!: UserList;
  @Input() roles?: RoleList;

  /** One step back within the page; false when there is none. */
  goBack(): boolean {
    return false;
  }
}
