/*
 * Shows each condition of a rule with what its device says now, what the condition asks for and
 * whether it holds. Setting the rule splits its conditions into the groups that the template
 * draws. From then on a look at the live values, once at the start and then every second, notes in
 * a shared map since when conditions hold, and the template reads that map to count down the hold
 * time. Without a note the countdown would stand at the full time.
 */
import { Component, Input } from '@angular/core';
import { interval } from 'rxjs';
import { fillText } from '../../../assets/texts';
import { BaseComponent } from '../../../ui-kit/base/base.component';
import { SvgIconComponent } from '../../../ui-kit/icon/svg-icon.component';
import type { ActionsModel } from '../model/actions-model';
import type { AutomationRule } from '../model/automation-rule';
import type { RuleCondition } from '../model/rule-condition';
import { conditionGroups, optionOf } from '../model/rule-words';
import { currentValue, holdsNow, mustBe, secondsLeft, watchHolds, type Held } from './condition-status';
import { ListDeviceItemComponent } from './list-device-item.component';

/** How the conditions of a rule stand now: why it has acted, or has not. */
@Component({
  selector: 'app-action-status',
  imports: [ListDeviceItemComponent, SvgIconComponent],
  template: `
    @for (group of groups; track $index) {
      @if (!$first) {
        <p>{{ conditionTitle(group[0]) }}</p>
      }
      <div class="group">
        @for (condition of group; track condition) {
          @let state = stateOf(condition);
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
            @if (condition.hold_sec) {
              <small>{{ ui.lcl.actions.condition_hold_sec }}: {{ condition.hold_sec }}</small>
            }
            @if (state) {
              <span class="state" [class.holds]="state.holds">
                {{ state.text }}
                <svg-icon [name]="state.icon" />
              </span>
            }
          </div>
        }
      </div>
    }
  `,
  styleUrl: './action-status.component.css',
})
export class ActionStatusComponent extends BaseComponent {
  @Input({ required: true }) actions!: ActionsModel;

  protected groups: RuleCondition[][] = [];
  /**
   * A template reaches only members of its class, so the imported function is made one.
   */
  protected readonly mustBe = mustBe;
  /**
   * Keyed by a condition's place in the whole rule, not in its group.
   */
  private readonly held = new Map<number, Held>();
  private rule!: AutomationRule;

  /**
   * Neighbours with the same `group_index` make one group, worked out only when a rule is set.
   */
  @Input({ required: true })
  set action(rule: AutomationRule) {
    this.rule = rule;
    this.groups = conditionGroups(rule.conditions);
  }

  get action(): AutomationRule {
    return this.rule;
  }

  override onInit(): void {
    // Looks at once, as the interval first fires after a second. What holds already is noted as
    // older than this page.
    this.watch(true);
    this.listen(interval(1000), () => this.watch());
  }

  private watch(isFirst = false): void {
    watchHolds(this.held, this.action.conditions, this.socket.data.device, isFirst);
  }

  protected currentValue(condition: RuleCondition): unknown {
    return currentValue(condition, this.socket.data.device);
  }

  /**
   * Null, and so no mark, where the values cannot tell, as for conditions on the clock. With
   * `hold_sec` 60 and a start seen 20 seconds ago, it says that 40 are left; without a hold time
   * it goes straight to "holds".
   */
  protected stateOf(condition: RuleCondition): { text: string; icon: string; holds?: boolean } | null {
    const { conditionHolds, conditionWaits, conditionLasts } = this.ui.names;
    const holds = holdsNow(condition, this.socket.data.device);
    if (holds === null) return null;
    if (!holds) return { text: conditionWaits, icon: 'close' };
    // The place must be counted over all groups, as `watchHolds` does: after a group of two, the
    // next group begins at 2.
    const held = this.held.get(this.action.conditions.indexOf(condition));
    const seconds = secondsLeft(condition, held);
    if (!seconds) return { text: conditionHolds, icon: 'active', holds };
    // Whether it has done so for long enough already, only the hub knows.
    const text = held?.before ? conditionHolds : fillText(conditionLasts, ':seconds:', seconds);
    return { text, icon: 'by_time' };
  }

  /** What can only be chosen has names. */
  protected inWords({ settingTitleObject }: RuleCondition, value: unknown): unknown {
    // Free text and values that carry a comparison, such as ">= 21", match no such choice and are
    // shown as they are.
    return optionOf(settingTitleObject?.items ?? [], value)?.title ?? value;
  }

  /**
   * For the first condition of a later group this is what joins the two groups.
   */
  protected conditionTitle({ condition_type }: RuleCondition): string | null {
    return this.actions.conditionTypes.find(({ id }) => id === condition_type)?.title ?? null;
  }
}
