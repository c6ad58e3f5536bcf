/*
 * Leads from the kind of target to a finished one and writes it into the rule it was given. A
 * message is taken at once, a scene after one more page, a device action after a zone and then an
 * action. Each of these ways ends in take, which changes the rule in place, shows it again on the
 * page 'action' and emits that same object. Until take runs, nothing here writes to the rule.
 */
import { Component, EventEmitter, Input, Output } from '@angular/core';
import { BaseComponent } from '../../../ui-kit/base/base.component';
import { FrameComponent, FrameContentDirective } from '../../../ui-kit/frame/frame.component';
import { ListComponent } from '../../../ui-kit/list/list.component';
import { ZonePickerComponent } from '../../zone-picker.component';
import type { ActionsModel } from '../model/actions-model';
import type { AutomationRule } from '../model/automation-rule';
import type { ActionScript, ActionType, ActionZone } from '../model/items';

/** The pages on which a rule gets its target: a message, a scene, or something that a device can do. */
@Component({
  selector: 'app-action-select-type',
  imports: [FrameComponent, FrameContentDirective, ListComponent, ZonePickerComponent],
  templateUrl: './action-select-type.component.html',
  styleUrl: '../../page.css',
})
export class ActionSelectTypeComponent extends BaseComponent {
  @Input({ required: true }) action!: AutomationRule;
  @Input({ required: true }) actions!: ActionsModel;
  @Output() onActionChange = new EventEmitter<AutomationRule>();

  protected readonly actionTypes = [
    { id: 1, name: this.ui.lcl.actions.type_push },
    { id: 2, name: this.ui.lcl.actions.type_script },
    { id: 3, name: this.ui.lcl.actions.type_action },
  ];
  protected selectedZone: ActionZone | null = null;

  protected select({ item }: { item: { id: number } }): void {
    const { actions, zones } = this.ui.lcl;
    if (item.id === 1) {
      // A message needs no further choice, so its fixed ids and names go straight in; a scene gets
      // device_id -1 and the action id that ensureScriptActionType returns.
      this.take({ action_id: 0, device_id: -2, action_name: 'send', device_name: 'push' });
    } else if (item.id === 2) {
      this.frames.setCurrent('actions', 'actionConditionScriptEdit', actions.select_script);
    } else {
      this.frames.setCurrent('actions', 'actionActionsZones', zones.select);
    }
  }

  protected editScript({ item }: { item: ActionScript }): void {
    const { id, action } = this.actions.ensureScriptActionType(item);
    this.take({ action_id: id, device_id: -1, action_name: action, device_name: 'scripts' });
  }

  protected selectZone(zone: ActionZone): void {
    this.selectedZone = zone;
    this.frames.setCurrent('actions', 'actionZoneActions', this.ui.lcl.actions.select);
  }

  protected selectAction({ id, device_id, action, device }: ActionType): void {
    this.take({ action_id: id, device_id, action_name: action, device_name: device });
  }

  /** What the old target wanted to know means nothing to another one. */
  private take(
    target: Required<Pick<AutomationRule, 'action_id' | 'action_name' | 'device_name'>> &
      Pick<AutomationRule, 'device_id'>,
  ): void {
    const { action } = this;
    // Has to be worked out before Object.assign overwrites the old names. Ids play no part:
    // choosing push with 'send' again keeps the text already typed, while going from push to a
    // scene clears it.
    const isSame = action.device_name === target.device_name && action.action_name === target.action_name;
    Object.assign(action, target);
    if (!isSame) action.device_parameter = null;
    this.finishSelection();
  }

  private finishSelection(): void {
    const { action } = this;
    // Runs once the new fields are in the rule, and before deviceName is read for the page's
    // title.
    action.setActionType();
    this.frames.setCurrent('actions', 'action', action.deviceName);
    this.onActionChange.emit(action);
  }
}
