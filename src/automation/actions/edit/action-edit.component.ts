/*
 * Shows one automation rule as an editable page and writes changes straight into the rule object
 * it was given, raising the unsaved mark as it goes. Conditions, target and scene steps share one
 * accordion: opening one first collapses the others. In change mode taps select conditions or the
 * target instead of unfolding them, and the footer then groups or deletes what was chosen. Header,
 * footer and mode events arrive through subscriptions made in onInit. Changes to scene steps and
 * the validity of a time are also reported to the parent through outputs.
 */
import { Component, EventEmitter, Input, Output } from '@angular/core';
import { isEmpty } from '../../../core/helpers/is-empty';
import { BaseComponent } from '../../../ui-kit/base/base.component';
import type { InputDescriptor } from '../../../ui-kit/base/forms';
import { ButtonComponent } from '../../../ui-kit/button/button.component';
import { DeleteButtonComponent } from '../../../ui-kit/delete-button/delete-button.component';
import { FormComponent } from '../../../ui-kit/form/form.component';
import { SvgIconComponent } from '../../../ui-kit/icon/svg-icon.component';
import { LoaderComponent } from '../../../ui-kit/loader/loader.component';
import { UpDownComponent } from '../../../ui-kit/up-down/up-down.component';
import type { Script, ScriptStep } from '../../scripts/scripts-model';
import { StepListComponent } from '../../scripts/step-list.component';
import { UnfoldedDirective } from '../../unfolded.directive';
import { ConditionEditorComponent } from '../condition/condition-editor.component';
import type { ActionsModel } from '../model/actions-model';
import type { AutomationRule } from '../model/automation-rule';
import { COMPARISONS } from '../model/comparisons';
import type { RuleCondition } from '../model/rule-condition';
import { valueTitle } from '../model/rule-words';
import { TargetEditorComponent } from '../target/target-editor.component';
import { actionParameterDisplay, canExpandAction } from '../target/target-parameter';
import {
  deleteSelectedConditions,
  groupSelectedConditions,
  isJoined,
  reindexConditions,
} from './condition-list';

/** A deletion is seen before the page goes. */
const LEAVING = 500;

/** One rule, as a sentence that can be changed: if these conditions hold, then do this. */
@Component({
  selector: 'app-action-edit',
  imports: [
    ButtonComponent,
    ConditionEditorComponent,
    DeleteButtonComponent,
    FormComponent,
    LoaderComponent,
    StepListComponent,
    SvgIconComponent,
    TargetEditorComponent,
    UnfoldedDirective,
    UpDownComponent,
  ],
  templateUrl: './action-edit.component.html',
  styleUrls: ['../../rows.css', '../../text-button.css', './action-edit.component.css'],
})
export class ActionEditComponent extends BaseComponent {
  /** A copy of its own: what happens here reaches the list through the hub alone. */
  @Input({ required: true }) action!: AutomationRule;
  @Input({ required: true }) actions!: ActionsModel;
  /** It waits for the hub. */
  @Input() busy = false;
  /** The scene that the rule runs, or is about to become. */
  @Input() selectedScript: Script | null = null;
  @Input() scriptLoading = false;
  @Input() expandedCondition: RuleCondition | null = null;
  @Input() expandedAction = false;

  @Output() onEditCondition = new EventEmitter<RuleCondition>();
  @Output() onAddDeviceAction = new EventEmitter<AutomationRule>();
  @Output() onScriptChange = new EventEmitter<void>();
  @Output() onValidityChange = new EventEmitter<boolean>();

  /**
   * False blocks the save; collapseEditors puts it back to true.
   */
  protected timeValid = true;
  protected change_mode = false;
  protected inputs: InputDescriptor[] = [];
  /**
   * An empty form stands here until onInit, since action is not set yet when the fields are
   * initialised.
   */
  protected form = this.createForm([]);
  /**
   * Lets the delayed part of delete see that the component is gone.
   */
  private closed = false;

  protected readonly isJoined = isJoined;
  protected readonly canExpandAction = canExpandAction;
  protected readonly actionParameterDisplay = actionParameterDisplay;

  override onInit(): void {
    // Taken once: the form listener below keeps writing to this very object.
    const { action } = this;
    const { main, actions } = this.ui.lcl;
    this.inputs = [
      { name: 'name', type: 'text', title: main.title, defaultValue: action.name },
      { name: 'active', type: 'checkbox', title: actions.active, defaultValue: Boolean(action.is_active) },
      { name: 'criticalPush', hidden: true, defaultValue: action.criticalPush },
    ];
    this.form = this.createForm(this.inputs);
    this.listen(this.form.valueChanges, ({ name, active, criticalPush }) => {
      action.name = name;
      action.is_active = active;
      // Written only on a real difference, so typing a name does not assign the hidden
      // criticalPush again.
      if (action.criticalPush !== criticalPush) action.criticalPush = criticalPush;
      this.markChanged();
    });
    this.listen(this.frames.toolbarSub(), (button) => {
      // Edit is ignored while another frame is in front or the hub is awaited; cancel needs only
      // the mode itself.
      if (button === 'edit' && this.isOpen && !this.busy) this.changeMode(true);
      if (button === 'cancel' && this.change_mode) this.changeMode(false);
    });
    // Back ends it too, also where a question then keeps the page.
    this.listen(this.ui.changeModeSub(), (on) => {
      if (!on && this.change_mode) this.changeMode(false);
    });
    // A null item becomes undefined here, which clickFooter ignores.
    this.listen(this.ui.footerSub(), (item) => this.clickFooter((item as { ident?: string } | null)?.ident));
  }

  override onDestroy(): void {
    this.closed = true;
    // The mode and its footer items were handed to the shared ui, so the page has to take them
    // back before it goes.
    if (this.change_mode) this.changeMode(false);
  }

  /** Every live page hears what the header and the footer say. */
  private get isOpen(): boolean {
    return this.frames.frameCurrent === 'actions' && this.frames.subFrameCurrent === 'action';
  }

  protected markChanged(): void {
    this.ui.needToSave(true);
  }

  // ——— conditions

  protected handleConditionClick(condition: RuleCondition): void {
    if (this.change_mode) condition.selected = !condition.selected;
    else this.toggleCondition(condition);
  }

  protected toggleCondition(condition: RuleCondition): void {
    // Decided before collapsing, because collapseEditors clears expandedCondition. Compared
    // afterwards, every tap would open, and a second tap could never close the condition.
    const open = this.expandedCondition !== condition;
    this.collapseEditors();
    if (!open) return;
    this.expandedCondition = condition;
    this.onEditCondition.emit(condition);
  }

  protected deleteCondition(condition: RuleCondition): void {
    const { conditions } = this.action;
    // Needs a member of this very list: for a stranger indexOf gives -1, and splice would remove
    // the last condition instead.
    conditions.splice(conditions.indexOf(condition), 1);
    // When the first one is gone, the next takes index 0 and loses its joint.
    reindexConditions(conditions);
    this.collapseEditors();
    this.markChanged();
  }

  protected setConditionType(condition: RuleCondition, type: number): void {
    condition.condition_type = type;
    this.markChanged();
  }

  /** The new one comes back open, and alone. */
  protected addCondition(): void {
    this.collapseEditors();
    this.frames.setCurrent('actions', 'actionChooseCondition', this.ui.lcl.actions.choose_condition);
  }

  protected conditionValueDisplay({ value, displayValue }: RuleCondition): string {
    return isEmpty(value) ? this.ui.lcl.actions.value_not_set : displayValue;
  }

  /** The value in words, where the hub's own text does not say it. */
  protected valueInWords(condition: RuleCondition): string | null {
    // A sun condition is worded by its comparison. If that is not in the table, the general title
    // is used, and null when the title would only repeat the shown value.
    const sun = condition.isSun && COMPARISONS[condition.condition];
    if (sun) return this.ui.lcl.actions[sun.label];
    const title = valueTitle(condition);
    return title === condition.shownValue ? null : title;
  }

  protected conditionIcon(condition: RuleCondition): string {
    return condition.isTime ? 'by_time' : condition.settingDeviceIcon;
  }

  // ——— the target

  protected handleActionClick(): void {
    const { action } = this;
    // The order matters: change mode only selects, a target with nothing to unfold leads to
    // choosing another one, and what remains unfolds or folds.
    if (this.change_mode) action.selected = !action.selected;
    // A scene that could not be loaded has nothing to unfold.
    else if (!canExpandAction(action) || action.device_name === 'scripts') this.chooseAction();
    else this.toggleAction();
  }

  protected toggleAction(): void {
    // Read before collapseEditors resets it to false, as in toggleCondition; otherwise the target
    // would never close by a tap.
    const open = !this.expandedAction;
    this.collapseEditors();
    this.expandedAction = open;
  }

  protected chooseAction(): void {
    this.collapseEditors();
    this.action.setActionType();
    this.frames.setCurrent('actions', 'actionChooseAction', this.ui.lcl.actions.add);
  }

  protected addDeviceAction(): void {
    this.onAddDeviceAction.emit(this.action);
  }

  protected get targetIcon(): string {
    const { device, device_name } = this.action;
    // The device's own icon wins. Without one 'push' gives 'footer-events' and 'scripts' gives
    // 'scenes'; a rule with no device_name looks up '' and falls to 'close'.
    return device?.icon ?? { push: 'footer-events', scripts: 'scenes' }[device_name ?? ''] ?? 'close';
  }

  // ——— the steps of its scene

  protected toggleScriptAction(step: ScriptStep): void {
    // Steps cannot be selected, so in change mode a tap on one does nothing.
    if (this.change_mode) return;
    const open = this.selectedScript!.open !== step;
    this.collapseEditors();
    this.selectedScript!.open = open ? step : null;
  }

  protected deleteScriptAction(step: ScriptStep): void {
    // Expects a scene to be there and the step to be one of its own.
    const { actions } = this.selectedScript!;
    actions.splice(actions.indexOf(step), 1);
    this.selectedScript!.open = null;
    this.markScriptChanged();
  }

  protected markScriptChanged(): void {
    // Two marks are needed: the parent learns that the scene differs, the ui that the page has
    // unsaved work.
    this.onScriptChange.emit();
    this.markChanged();
  }

  // ——— change mode: choosing what to group or to delete

  protected changeMode(on: boolean): void {
    // The flag changes before ui.changeMode is told. Should that come back through changeModeSub,
    // the listener finds the mode already off and does not call this again.
    this.change_mode = on;
    this.ui.changeMode(on);
    this.collapseEditors();
    // Selections are cleared on the way in and on the way out, so clickFooter has to act on them
    // before it ends the mode.
    this.resetSelected();
    const { group, delete: remove } = this.ui.lcl.main;
    const items = [
      { ident: 'group', title: group },
      { ident: 'delete', title: remove },
    ];
    this.ui.setFooterItems(on ? items : null);
  }

  private clickFooter(ident: string | undefined): void {
    if (!this.change_mode) return;
    if (ident === 'group') groupSelectedConditions(this.action.conditions);
    else if (ident === 'delete') this.deleteSelectedItems();
    else return;
    // Reached only after grouping or deleting; with other footer items the mode and the selection
    // stay.
    this.changeMode(false);
    this.markChanged();
  }

  private deleteSelectedItems(): void {
    // The target is no list entry: choosing it for deletion empties device_id, while chosen
    // conditions are really removed and the rest renumbered.
    if (this.action.selected) this.action.device_id = null;
    deleteSelectedConditions(this.action.conditions);
  }

  private resetSelected(): void {
    this.action.selected = false;
    for (const condition of this.action.conditions) condition.selected = false;
  }

  // ——— editors: one is open at a time

  protected setTimeValidity(valid: boolean): void {
    this.timeValid = valid;
    this.onValidityChange.emit(valid);
  }

  private collapseEditors(): void {
    // A closed editor can no longer correct its time, so its verdict is lifted with it; a false
    // one would otherwise keep the save blocked.
    this.setTimeValidity(true);
    this.expandedCondition = null;
    this.expandedAction = false;
    if (this.selectedScript) this.selectedScript.open = null;
  }

  // ——— the whole rule

  protected save(): void {
    if (this.timeValid) this.ui.clickSave();
  }

  protected async delete(): Promise<void> {
    try {
      // Takes for granted that the rule has an id, so it is meant for a rule that the hub has
      // stored.
      const reply = await this.socket.deleteAction(this.action.id!);
      // Also for a page that has gone on meanwhile: the rule is no more.
      setTimeout(() => {
        // If the user has left during the delay, only the reload below runs. Otherwise the unsaved
        // mark is lifted before clickBack, as there is nothing left to save.
        if (!this.closed && this.isOpen) {
          this.ui.needToSave(false);
          this.ui.clickBack();
        }
        this.ui.clickReload(reply);
      }, LEAVING);
    } catch (error) {
      // An empty rejection means that no answer came; one that carries an error is not reported
      // from here.
      if (!error) this.ui.tellUnanswered();
    }
  }
}
