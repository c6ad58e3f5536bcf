import { Component, Input } from '@angular/core';
import { BaseComponent } from '../../../ui-kit/base/base.component';
import { SvgIconComponent } from '../../../ui-kit/icon/svg-icon.component';
import type { ActionsModel } from '../model/actions-model';
import type { AutomationRule } from '../model/automation-rule';
import type { RuleCondition } from '../model/rule-condition';
import { optionOf } from '../model/rule-words';
import { currentValue, holdsNow, mustBe } from './condition-status';
import { ListDeviceItemComponent } from './list-device-item.component';

/** How the conditions of a rule stand now: why it has acted, or has not. */
@Component({
  selector: 'app-action-status',
  imports: [ListDeviceItemComponent, SvgIconComponent],
  template: `
    @for (condition of action.conditions; track condition) {
      @let holds = holdsNow(condition);
      @if (!$first) {
        <p>{{ conditionTitle(condition) }}</p>
      }
      <div class="condition">
        <app-list-device-item
          [item]="condition"
          [itemIcon]="condition.isTime ? 'by_time' : condition.settingDeviceIcon"
          [itemIconColor]="condition.iconColor"
          [itemTitle]="condition.settingDeviceTitle"
          [itemParameter]="condition.settingTitle"
          [itemValue]="inWords(condition, currentValue(condition))"
          [zoneParameter]="ui.lcl.actions.must_be"
          [itemZone]="inWords(condition, mustBe(condition))"
        />
        @if (holds !== null) {
          <span class="state" [class.holds]="holds">
            {{ holds ? ui.names.conditionHolds : ui.names.conditionWaits }}
            <svg-icon [name]="holds ? 'active' : 'close'" />
          </span>
        }
      </div>
    }
  `,
  styleUrl: './action-status.component.css',
})
export class ActionStatusComponent extends BaseComponent {
  @Input({ required: true }) action!: AutomationRule;
  @Input({ required: true }) actions!: ActionsModel;

  protected readonly mustBe = mustBe;

  protected currentValue(condition: RuleCondition): unknown {
    return currentValue(condition, this.socket.data.device);
  }

  protected holdsNow(condition: RuleCondition): boolean | null {
    return holdsNow(condition, this.socket.data.device);
  }

  /** What can only be chosen has names. */
  protected inWords({ settingTitleObject }: RuleCondition, value: unknown): unknown {
    return optionOf(settingTitleObject?.items ?? [], value)?.title ?? value;
  }

  protected conditionTitle({ condition_type }: RuleCondition): string | null {
    return this.actions.conditionTypes.find(({ id }) => id === condition_type)?.title ?? null;
  }
}
