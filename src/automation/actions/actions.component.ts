import { Component } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import { merge } from 'rxjs';
import { jsonStringify } from '../../core/helpers/json';
import { saveOnce } from '../../core/helpers/save-once';
import { BaseComponent } from '../../ui-kit/base/base.component';
import type { InputDescriptor } from '../../ui-kit/base/forms';
import { FilterComponent } from '../../ui-kit/filter-panel/filter.component';
import { FrameComponent, FrameContentDirective } from '../../ui-kit/frame/frame.component';
import { ListComponent } from '../../ui-kit/list/list.component';
import type { ListCategoryClickEvent } from '../../ui-kit/list/list-records';
import { CopyWaitComponent } from '../copy-wait.component';
import { HubCopy } from '../hub-copy';
import { toggleCategory } from '../list-toggle';
import { ZonePickerComponent } from '../zone-picker.component';
import { ConditionPagesComponent } from './condition/condition-pages.component';
import { ConditionWizard } from './condition/condition-wizard';
import { ActionEditComponent } from './edit/action-edit.component';
import { LinkedScene } from './linked-scene';
import { ActionsModel } from './model/actions-model';
import type { AutomationRule } from './model/automation-rule';
import { VirtualActionGroup, type ActionDevice, type RuleZoneEntry } from './model/items';
import type { ActionsPayload } from './model/payload';
import type { RuleCondition } from './model/rule-condition';
import { copyToKeep, ruleDevices } from './rule-filter';
import type { RulesPage } from './rules-page';
import { ActionStatusComponent } from './status/action-status.component';
import { ActionSelectTypeComponent } from './target/action-select-type.component';

/** The rules: by room and device, one of them in its editor, and the pages on which it is put together. */
@Component({
  selector: 'app-actions',
  imports: [
    ActionEditComponent,
    ActionSelectTypeComponent,
    ActionStatusComponent,
    ConditionPagesComponent,
    CopyWaitComponent,
    FilterComponent,
    FrameComponent,
    FrameContentDirective,
    ListComponent,
    ZonePickerComponent,
  ],
  templateUrl: './actions.component.html',
  styleUrls: ['../page.css', '../host.css'],
})
export class ActionsComponent extends BaseComponent implements RulesPage {
  actions: ActionsModel | null = null;
  /** Whose rules are listed. */
  selectedDevice: ActionDevice | VirtualActionGroup | null = null;
  selectedAction: AutomationRule | null = null;
  selectedCondition: RuleCondition | null = null;
  /** The editor opens with its target unfolded. */
  expandAction = false;
  inlineConditionValid = true;

  protected filterMode = false;
  protected inputs: InputDescriptor[] = [];
  protected form: FormGroup = this.createForm([]);

  protected readonly wizard = new ConditionWizard(this);
  protected readonly scene = new LinkedScene(this);
  protected readonly copy = new HubCopy<ActionsPayload>('actions', this, {
    load: () => this.socket.getActions(),
    update: (payload) => this.update(payload),
    refuse: () => (this.actions = null),
  });
  /** They wait for the hub. */
  private readonly saving = new Set<AutomationRule>();

  override onInit(): void {
    this.ui.needToSave(false);
    this.updateInputs();
    this.form = this.createForm(this.inputs);
    // The header has had its turn in this pass, and looks at what is loading.
    this.after(0, () => this.copy.start());
    // The hub is back: it may never have got the question, and others may have changed something. Rooms and devices are
    // named here too.
    const { authSub, deviceUpdateSub, settingsUpdateSub } = this.socket;
    this.listen(merge(authSub(), deviceUpdateSub(), settingsUpdateSub()), () => this.copy.load());
    this.listen(this.ui.reloadSub(), (payload) => this.copy.hear(payload as ActionsPayload)());
    this.listen(this.wizard.formTime.valueChanges, ({ type }) => this.wizard.changeTimeType(type));
    this.listen(this.frames.toolbarSub(), (button) => {
      if (button !== 'filter' || !this.isOpen('devices')) return;
      if (this.filterMode) this.leaveFilter();
      else this.setFilterMode(true);
    });
  }

  override onDestroy(): void {
    this.frames.table.actions.devices.back = undefined;
  }

  /** Every live page hears what the header says. */
  private isOpen(subFrame: string): boolean {
    return this.frames.frameCurrent === 'actions' && this.frames.subFrameCurrent === subFrame;
  }

  // ——— what the hub says

  update(payload: ActionsPayload): void {
    const filter = this.actions?.filterDeviceId;
    if (this.actions) this.actions.update(payload);
    else {
      this.actions = new ActionsModel(payload);
      this.actions.locale = this.ui.lcl;
    }
    this.copy.keep(copyToKeep(payload));
    this.filterBy(filter);
    this.follow(this.actions);
  }

  getActions(): Promise<void> {
    return this.copy.load();
  }

  /** What is open belongs to the reply before. */
  private follow(model: ActionsModel): void {
    const { selectedDevice, selectedAction } = this;
    if (selectedDevice) {
      const group = model.virtualActionGroups.find(({ id }) => id === selectedDevice.id);
      this.selectedDevice = group ?? model.findDevice(selectedDevice.id) ?? selectedDevice;
      // Its last rule is gone: there is nothing to look at.
      if (!this.selectedDevice.visibleActions.length && this.isOpen('deviceActions')) this.goBack();
    }
    const now = model.actions.find(({ id }) => id === selectedAction?.id);
    if (!selectedAction || !now) return;
    if (this.isOpen('viewAction')) this.selectedAction = now;
    // An editor in which nobody has typed follows the hub.
    const isUntouched = !this.isBusy && !this.ui.uiInteraction.hasUnsavedChanges(this.frames);
    const isChanged = jsonStringify(now.value) !== jsonStringify(selectedAction.value);
    if (this.isOpen('action') && isUntouched && isChanged) this.openCopy(now);
  }

  // ——— the filter

  protected applyFilter(): void {
    this.setFilterMode(false);
    this.filterBy(this.form.value.device_id);
  }

  private filterBy(device: unknown): void {
    if (!this.actions) return;
    // A device without rules is not offered any more: nobody could see why the list is empty.
    const chosen = ruleDevices(this.actions).find(({ id }) => id === device);
    // Somebody may be choosing another one.
    if (!chosen && !this.filterMode) this.form.reset();
    this.actions.filterDeviceId = (chosen?.id as number | undefined) ?? null;
    this.frames.table.actions.devices.isFiltered = chosen !== undefined;
    this.actions.updateVisibleDeviceActions();
    this.actions.updateVisibleActionZones();
  }

  private setFilterMode(on: boolean): void {
    this.filterMode = on;
    if (on) this.updateInputs();
    const entry = this.frames.table.actions.devices;
    entry.back = on || undefined;
    this.frames.frameSubject.next(entry);
  }

  /** Nothing was applied: the next reply of the hub must not do it. */
  private leaveFilter(): void {
    this.form.patchValue({ device_id: this.actions?.filterDeviceId ?? null });
    this.setFilterMode(false);
  }

  private updateInputs(): void {
    const items = this.actions ? ruleDevices(this.actions) : [];
    this.inputs = [{ name: 'device_id', type: 'select', title: this.ui.lcl.main.device, items }];
  }

  // ——— the lists

  protected selectCategory(event: ListCategoryClickEvent<VirtualActionGroup | RuleZoneEntry>): void {
    const { item, last_state } = event;
    if (item instanceof VirtualActionGroup) this.clickDevice(item);
    else toggleCategory({ item, last_state });
  }

  protected clickDevice(device: ActionDevice | VirtualActionGroup): void {
    this.selectedDevice = device;
    this.frames.setCurrent('actions', 'deviceActions', device.name);
  }

  override onAdd(): void {
    if (!this.actions) return;
    // It begins on the list of all rooms, and leads back there: behind a filter, nobody would find what he has just made.
    this.selectedDevice = null;
    this.filterBy(null);
    const rule = this.actions.newAction();
    // Whoever makes a rule wants it to work.
    rule.is_active = true;
    this.open(rule);
    this.frames.setCurrent('actions', 'action', this.ui.lcl.actions.add);
  }

  protected editAction(rule: AutomationRule): void {
    const isIt = ({ id }: AutomationRule) => id === rule.id;
    // Whoever comes back while it is saved finds it as it was decided.
    const known = [...this.saving].findLast(isIt) ?? this.actions?.actions.find(isIt) ?? rule;
    this.openCopy(known);
    this.frames.setCurrent('actions', 'action', known.deviceName);
  }

  private openCopy(rule: AutomationRule): void {
    this.open(rule.copy());
    void this.scene.preloadSelectedActionScript();
  }

  private open(rule: AutomationRule): void {
    this.inlineConditionValid = true;
    this.expandAction = false;
    this.selectedAction = rule;
    this.selectedCondition = null;
    this.scene.reset();
  }

  protected viewAction(rule: AutomationRule): void {
    this.selectedAction = rule;
    this.frames.setCurrent('actions', 'viewAction', rule.deviceName);
  }

  protected deleteAction(rule: AutomationRule): Promise<void> {
    return this.copy.delete(rule, this.socket.deleteAction(rule.id!));
  }

  // ——— the editor, and the pages that lead back to it

  protected editCondition(condition: RuleCondition): void {
    this.selectedCondition = condition;
  }

  resetExpand(): void {
    for (const item of [...(this.actions?.zones ?? []), ...(this.actions?.devices ?? [])]) {
      item.expanded = false;
    }
  }

  protected actionTargetChanged(): void {
    this.expandAction = true;
    this.selectedCondition = null;
    this.markChanged();
    this.scene.reset();
    void this.scene.preloadSelectedActionScript();
  }

  markChanged(): void {
    this.ui.needToSave(true);
  }

  backToEditor(done?: () => void): void {
    // It is made anew: a wrong time that was left behind is gone.
    this.inlineConditionValid = true;
    this.frames.setCurrent('actions', 'action', this.editorTitle, true, done ?? null);
  }

  private get editorTitle(): string {
    return this.selectedDevice?.name || this.selectedAction?.deviceName || this.ui.lcl.actions.add;
  }

  /** A condition that was not finished is none. */
  private deleteUnsavedConditions(): void {
    const { selectedAction, selectedCondition } = this;
    if (!selectedAction || !selectedCondition || selectedCondition.saved) return;
    selectedAction.conditions = selectedAction.conditions.filter(({ saved }) => saved !== false);
  }

  // ——— save

  override onSave(): void {
    if (this.isOpen('action')) void this.save();
  }

  /** Its editor waits for the hub. */
  protected get isBusy(): boolean {
    const { selectedAction: rule } = this;
    return rule !== null && (this.saving.has(rule) || this.scene.adding === rule);
  }

  protected async save(): Promise<void> {
    const rule = this.selectedAction;
    if (!rule || !this.inlineConditionValid || this.saving.has(rule)) return;
    this.saving.add(rule);
    this.ui.startLoading();
    let listed: Promise<void> | undefined;
    try {
      const reply = await this.scene.saveWith(() => this.send(rule));
      if (!('ok' in reply)) this.copy.hear(reply)();
      // Whoever has gone on meanwhile is not called back.
      if (this.selectedAction === rule && this.isOpen('action')) {
        this.ui.needToSave(false);
        this.ui.clickBack();
      }
      if ('ok' in reply) listed = this.getActions();
    } catch {
      // Why is on the screen, and the rule still in its editor. Whoever leaves it finds in the list what became of it.
      void this.getActions();
    } finally {
      this.ui.stopLoading();
      // Until then the list shows it as it was before.
      await listed;
      this.saving.delete(rule);
    }
  }

  private send(rule: AutomationRule): Promise<ActionsPayload | { ok: true }> {
    // Many rules have no name.
    const known = (rules: AutomationRule[]) =>
      rules.map(({ id, actionTitle }) => ({ id, name: actionTitle }));
    const list = async () => known(new ActionsModel(await this.ui.saving(this.socket.getActions())).actions);
    return saveOnce(rule, rule.actionTitle, known(this.actions?.actions ?? []), list, () =>
      this.ui.saving(this.socket.saveAction(rule.value)),
    );
  }

  // ——— back

  /** One step back within the page; false when there is none. */
  goBack(): boolean {
    const { menu, zones, actions } = this.ui.lcl;
    const back = (page: string, title: string, done: (() => void) | null = null): void =>
      this.frames.setCurrent('actions', page, title, true, done);
    switch (this.frames.subFrameCurrent) {
      case 'devices':
        if (!this.filterMode) return false;
        this.leaveFilter();
        break;
      case 'deviceActions':
        back('devices', menu.actions, () => (this.selectedDevice = null));
        break;
      case 'action':
      case 'viewAction': {
        const close = () => (this.selectedAction = null);
        const { selectedDevice } = this;
        // Its last rule may be gone: there is nothing to look at.
        if (selectedDevice?.visibleActions.length) back('deviceActions', selectedDevice.name, close);
        else back('devices', menu.actions, close);
        break;
      }
      case 'actionZoneActions':
        back('actionActionsZones', zones.select, () => this.wizard.forgetZone());
        break;
      case 'actionZoneConditions':
        this.deleteUnsavedConditions();
        back('actionChooseCondition', actions.choose_condition);
        break;
      case 'actionZoneConditionDevices':
        this.deleteUnsavedConditions();
        back('actionZoneConditions', zones.select, () => this.wizard.forgetZone());
        break;
      case 'actionZoneConditionByTime':
        back('actionChooseCondition', actions.choose_condition, () => (this.selectedCondition = null));
        break;
      case 'actionScriptActionZones':
        this.backToEditor(() => (this.scene.selectedScriptZone = null));
        break;
      case 'actionScriptZoneActions':
        back('actionScriptActionZones', zones.select, () => (this.scene.selectedScriptZone = null));
        break;
      case 'actionActionsZones':
        back('actionChooseAction', actions.add, () => this.resetExpand());
        break;
      case 'actionConditionScriptEdit':
      case 'actionChooseAction':
      case 'actionChooseCondition':
        this.backToEditor();
        break;
    }
    return true;
  }
}
