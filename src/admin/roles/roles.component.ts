import { Component, Input } from '@angular/core';
import { BaseComponent } from '../../ui-kit/base/base.component';
import type { RoleList } from './role-list';

/** What they may do. */
@Component({ selector: 'app-roles', template: '' })
export class RolesComponent extends BaseComponent {
  @Input({ required: true }) roles!: RoleList;

  /** One step back within the page; false when there is none. */
  goBack(): boolean {
    return false;
  }
}
