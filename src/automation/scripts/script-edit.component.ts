/*
 * Edits one scene: name and notification flag live in a form, while steps are changed directly on
 * the scene object. The frame service decides which page shows, and adding a step leads from the
 * editor through zones and their actions and back. Changes are marked as unsaved until save checks
 * the form and the steps, merges the form into the scene and sends it. Saving and deleting
 * remember the scene they began with, so a late answer is not emitted once another scene has been
 * set.
 */
import { Component, EventEmitter, Input, Output } from '@angular/core';
import { isFormValid } from '../../core/helpers/form';
import { jsonStringify } from '../../core/helpers/json';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import type { InputDescriptor } from '../../ui-kit/base/forms';
import { ButtonComponent } from '../../ui-kit/button/button.component';
import { DeleteButtonComponent } from '../../ui-kit/delete-button/delete-button.component';
import { FormComponent } from '../../ui-kit/form/form.component';
import { FrameComponent, FrameContentDirective } from '../../ui-kit/frame/frame.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { ZonePickerComponent } from '../zone-picker.component';
import type { ScriptsPayload } from './payload';
import { refuseWrongStep, saveScene } from './save-scene';
import type { Script, ScriptDeviceFunction, ScriptsModel, ScriptStep, ScriptZone } from './scripts-model';
import { StepListComponent } from './step-list.component';

export interface SavedScript {
  /** The editor shows what was sent: nothing has changed since. */
  upToDate?: boolean;
  scripts: ScriptsPayload;
  /** As the hub has it; the edited one where its answer does not say. */
  script: Script | ScriptsPayload['scripts'][number];
}

const LOG = '[script-save-debug]';

/** One scene: its name and its steps, and the pages on which a step is found. */
@Component({
  selector: 'app-script-edit',
  imports: [
    ButtonComponent,
    DeleteButtonComponent,
    FormComponent,
    FrameComponent,
    FrameContentDirective,
    StepListComponent,
    SvgIconComponent,
    ZonePickerComponent,
  ],
  templateUrl: './script-edit.component.html',
  styleUrls: ['../page.css', '../rows.css', './script-edit.component.css'],
})
export class ScriptEditComponent extends BaseControlComponent {
  /**
   * Makes new steps, and its scenes are the ones saveScene takes as known to the hub before
   * saving.
   */
  @Input({ required: true }) scripts!: ScriptsModel;
  @Input() frameName = 'scripts';
  @Input() editFrameName = 'edit';
  @Input() actionZonesFrameName = 'actionZones';
  @Input() zoneActionsFrameName = 'zoneActions';
  @Input() editValueFrameName = 'editValue';
  /** Where a new step leads to, when that is not the editor. */
  @Input() returnFrameName?: string;
  @Input() showDelete = true;

  @Output() onSaved = new EventEmitter<SavedScript>();
  @Output() onDeleted = new EventEmitter<ScriptsPayload>();
  @Output() onChanged = new EventEmitter<void>();

  /**
   * The names must be those of the scene's own fields, since save copies the form's value onto the
   * scene as it is. Must stand before form, which is built from it.
   */
  protected readonly inputs: InputDescriptor[] = [
    { name: 'name', type: 'text', title: this.ui.lcl.main.title, required: true },
    { name: 'is_notification', type: 'checkbox', title: this.ui.lcl.scripts.is_notification },
  ];
  protected readonly form = this.createForm(this.inputs);
  protected selectedZone: ScriptZone | null = null;
  protected change_mode = false;
  protected saveLoading = false;
  /** The save or the deletion that is on its way. */
  sending: Promise<unknown> | null = null;
  private script!: Script;

  /** A copy of its own: what happens here reaches the list through the hub alone. */
  @Input({ required: true })
  set selectedScript(script: Script) {
    // Setting the same object again must not overwrite what has been typed into the form.
    if (script === this.script) return;
    const isAnother = this.script !== undefined;
    this.script = script;
    const { name, is_notification } = script;
    // Filling the form is no edit: without emitEvent false, valueChanges would call markChanged.
    this.form.setValue({ name: name ?? '', is_notification: Boolean(is_notification) }, { emitEvent: false });
    // A request of the former scene no longer blocks this one; when it ends, save sees that the
    // scene differs and leaves these two fields alone.
    this.saveLoading = false;
    this.sending = null;
    if (isAnother && this.change_mode) this.changeMode(false);
  }

  get selectedScript(): Script {
    return this.script;
  }

  override onInit(): void {
    this.listen(this.form.valueChanges, () => this.markChanged());
    this.listen(this.ui.footerSub(), (item) => this.clickFooter((item as { ident?: string } | null)?.ident));
    this.listen(this.frames.toolbarSub(), (button) => {
      if (button === 'edit') this.changeMode(true);
      if (button === 'cancel' && this.change_mode) this.changeMode(false);
    });
    // Back ends it too, also where a question then keeps the page.
    this.listen(this.ui.changeModeSub(), (on) => {
      if (!on && this.change_mode) this.changeMode(false);
    });
  }

  override onDestroy(): void {
    // The footer buttons belong to the shared ui and would otherwise outlive this page.
    if (this.change_mode) this.changeMode(false);
  }

  /** Every live page hears what header and footer say. */
  private get isOpen(): boolean {
    const { editFrameName, actionZonesFrameName, zoneActionsFrameName, editValueFrameName } = this;
    const own = [editFrameName, actionZonesFrameName, zoneActionsFrameName, editValueFrameName];
    return this.frames.frameCurrent === this.frameName && own.includes(this.frames.subFrameCurrent ?? '');
  }

  /** As it is typed; a new scene has no name at first. */
  private get title(): string {
    return this.form.value.name || this.ui.lcl.scripts.add;
  }

  markChanged(): void {
    // Changes that arrive while another page is shown must not mark that one as unsaved.
    if (!this.isOpen) return;
    this.ui.needToSave(true);
    this.onChanged.emit();
  }

  // ——— steps

  protected handleActionClick(step: ScriptStep): void {
    if (this.change_mode) step.selected = !step.selected;
    else if (this.script.open === step) this.script.open = null;
    else this.openActionEditor(step);
  }

  protected openActionEditor(step: ScriptStep): void {
    this.script.open = step;
  }

  protected deleteAction(step: ScriptStep): void {
    const { actions } = this.script;
    const index = actions.indexOf(step);
    // Without the check, a step that is not in the list gives -1, and splice would remove the last
    // step instead.
    if (index >= 0) actions.splice(index, 1);
    if (this.script.open === step) this.script.open = null;
    this.markChanged();
  }

  protected addAction(): void {
    this.frames.setCurrent(this.frameName, this.actionZonesFrameName, this.ui.lcl.zones.select);
  }

  protected selectZone(zone: ScriptZone): void {
    this.selectedZone = zone;
    this.frames.setCurrent(this.frameName, this.zoneActionsFrameName, this.ui.lcl.actions.select);
  }

  protected selectAction({ id }: ScriptDeviceFunction): void {
    // A second tap while the page leaves is none.
    if (this.frames.subFrameCurrent !== this.zoneActionsFrameName) return;
    const step = this.scripts.newAction({ device_function_id: id });
    this.script.actions.push(step);
    this.openActionEditor(step);
    const page = this.returnFrameName ?? this.editFrameName;
    this.frames.setCurrent(this.frameName, page, this.title, true);
    // The mark belongs to the page that is left with it.
    this.markChanged();
  }

  // ——— change mode: choosing what to delete or to edit

  changeMode(on: boolean): void {
    // Only switching on needs an open page; switching off must work also when the page has been
    // left or is being destroyed.
    if (on && !this.isOpen) return;
    // Set before the ui is told, because the changeModeSub listener acts only while this is true
    // and could otherwise call back in here.
    this.change_mode = on;
    this.ui.changeMode(on);
    if (on) this.script.open = null;
    for (const step of this.script.actions) step.selected = false;
    const { delete: remove, edit } = this.ui.lcl.main;
    const items = [
      { ident: 'delete', title: remove },
      { ident: 'edit', title: edit },
    ];
    this.ui.setFooterItems(on ? items : null);
  }

  private clickFooter(ident: string | undefined): void {
    if (!this.change_mode || !this.isOpen) return;
    // Collected first, as changeMode(false) clears every selection. The filtered array is
    // separate, so removing steps from the scene does not disturb the loop.
    const chosen = this.script.actions.filter(({ selected }) => selected);
    if (ident === 'delete') for (const step of chosen.reverse()) this.deleteAction(step);
    else if (ident !== 'edit') return;
    this.changeMode(false);
    // Of several chosen steps only the first is opened; with none chosen, edit just ends the mode.
    if (ident === 'edit' && chosen[0]) this.openActionEditor(chosen[0]);
  }

  // ——— the whole scene

  async save(): Promise<SavedScript | null> {
    const { form, script } = this;
    if (this.saveLoading) {
      this.errors.log(`${LOG} ignored: request already pending`);
      return null;
    }
    if (!isFormValid(form)) {
      this.ui.checkErrors(form, this.inputs);
      return null;
    }
    if (refuseWrongStep(this, script)) return null;
    // The scene takes over the form only after both checks, so a refused save leaves its name and
    // flag as they were.
    Object.assign(script, form.value);
    // Compared before and after the request to see whether anything was changed meanwhile. If Dawn
    // was sent and the field now says Early dawn, the texts differ and upToDate is false.
    const text = () => jsonStringify([form.value, script.value.actions]);
    const sent = text();
    this.saveLoading = true;
    this.ui.startLoading();
    const saving = this.send(script);
    this.sending = saving;
    try {
      const saved = await saving;
      // Another scene may be open by now.
      if (this.script === script) this.onSaved.emit({ ...saved, upToDate: text() === sent });
      return saved;
    } finally {
      // If another scene was set meanwhile, these fields are that scene's and may describe its own
      // save. The loading state is ended in either case, to match startLoading.
      if (this.script === script) {
        this.sending = null;
        this.saveLoading = false;
      }
      this.ui.stopLoading();
    }
  }

  private async send(script: Script): Promise<SavedScript> {
    const start = Date.now();
    const elapsedMs = () => Date.now() - start;
    this.errors.log(`${LOG} request`, { id: script.id, actions: script.actions.length });
    try {
      // A new scene has its id once this returns, so the lookup by id finds it too. The reply may
      // be null or carry no list; then the edited scene stands for the stored one.
      const scripts = (await saveScene(this, script, this.scripts.scripts)) as ScriptsPayload;
      this.errors.log(`${LOG} response`, { elapsedMs: elapsedMs() });
      return { scripts, script: scripts?.scripts?.find(({ id }) => id === script.id) ?? script };
    } catch (error) {
      // The rejection may carry no value at all, so the code is read from an empty object then.
      // The error goes on to save and its caller.
      const { code } = (error ?? {}) as { code?: unknown };
      this.errors.log(`${LOG} failed`, { elapsedMs: elapsedMs(), code });
      throw error;
    }
  }

  async delete(): Promise<void> {
    const { script } = this;
    // Needs a scene that the hub has stored, as one never saved has no id.
    const deletion = this.socket.deleteScript<ScriptsPayload>(script.id!);
    this.sending = deletion;
    try {
      const rest = await deletion;
      if (this.script === script) this.onDeleted.emit(rest);
    } catch (error) {
      // A rejection without a value means that no answer came, which is told here. Rejections of
      // the request end in this catch, so clickDelete needs none.
      if (!error) this.ui.tellUnanswered();
    } finally {
      // Compares the request and not the scene, as a later request may have taken its place.
      if (this.sending === deletion) this.sending = null;
    }
  }

  /** Buttons ask for nothing back: what went wrong is on the screen already. */
  protected clickSave(): void {
    this.save().catch(() => {});
  }

  protected clickDelete(): void {
    void this.delete();
  }

  /** One step back within the editor; false when there is none. */
  goBack(): boolean {
    // Goes from actions to zones and from zones to the editor, one page a call. On the editor
    // itself it returns false and leaves the step out to the caller.
    const { subFrameCurrent } = this.frames;
    if (subFrameCurrent === this.actionZonesFrameName) {
      this.frames.goBack(this.title, null, this.editFrameName);
    } else if (subFrameCurrent === this.zoneActionsFrameName) {
      this.frames.goBack(this.ui.lcl.zones.select, null, this.actionZonesFrameName);
    } else {
      return false;
    }
    return true;
  }
}
