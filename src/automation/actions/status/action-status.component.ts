import { Component, Input } from '@angular/core';
import { BaseComponent } from '../../../ui-kit/base/base.component';
import type { ActionsModel } from '../model/actions-model';
import type { AutomationRule } from '../model/automation-rule';
import type { RuleCondition } from '../model/rule-condition';
import { currentValue, mustBe } from './condition-status';
import { ListDeviceItemComponent } from './list-device-item.component';

/** How the conditions of a rule stand now: why it has acted, or has not. */
@Component({
  selector: 'app-action-status',
  imports: [ListDeviceItemComponent],
  template: `
    @for (condition of action.conditions; track condition) {
      @if (!$first) {
        <p>{{ conditionTitle(condition) }}</p>
      }
      <app-list-device-item
        [item]="condition"
        [itemIcon]="condition.isTime ? 'by_time' : condition.settingDeviceIcon"
        [itemIconColor]="condition.iconColor"
        [itemTitle]="condition.settingDeviceTitle"
        [itemParameter]="condition.settingTitle"
        [itemValue]="currentValue(condition)"
        [zoneParameter]="ui.lcl.actions.must_be"
        [itemZone]="mustBe(condition)"
      />
    }
  `,
  styles: `
    :host {
      display: block;
      max-width: 600px;
      margin: 0 auto;
    }

    p {
      min-height: 1.25rem;
      margin: 8px 16px;
      color: var(--primary-shaded-color);
    }
  `,
})
export class ActionStatusComponent extends BaseComponent {
  @Input({ required: true }) action!: AutomationRule;
  @Input({ required: true }) actions!: ActionsModel;

  protected readonly mustBe = mustBe;

  protected currentValue(condition: RuleCondition): unknown {
    return currentValue(condition, this.socket.data.device);
  }

  protected conditionTitle({ condition_type }: RuleCondition): string | null {
    return this.actions.conditionTypes.find(({ id }) => id === condition_type)?.title ?? null;
  }
}
