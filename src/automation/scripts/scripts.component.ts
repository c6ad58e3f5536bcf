import { Component, ViewChild } from '@angular/core';
import { merge } from 'rxjs';
import { jsonStringify } from '../../core/helpers/json';
import { BaseComponent } from '../../ui-kit/base/base.component';
import { FrameComponent, FrameContentDirective } from '../../ui-kit/frame/frame.component';
import { ListComponent } from '../../ui-kit/list/list.component';
import { CopyWaitComponent } from '../copy-wait.component';
import { HubCopy } from '../hub-copy';
import type { ScriptsPayload } from './payload';
import { ScriptEditComponent, type SavedScript } from './script-edit.component';
import { ScriptsModel, type Script, type ScriptListEntry } from './scripts-model';

/** So long a button shows that its scene has begun, and takes no second tap. */
const BEGINNING = 1000;

/** The scenes: run one, or open it in its editor. */
@Component({
  selector: 'app-scripts',
  imports: [CopyWaitComponent, FrameComponent, FrameContentDirective, ListComponent, ScriptEditComponent],
  templateUrl: './scripts.component.html',
  styleUrls: ['../page.css', '../host.css'],
})
export class ScriptsComponent extends BaseComponent {
  @ViewChild(ScriptEditComponent) private editor?: ScriptEditComponent;

  scripts: ScriptsModel | null = null;
  selectedScript: Script | null = null;

  protected readonly copy = new HubCopy<ScriptsPayload>('scripts', this, {
    load: () => this.socket.getScripts(),
    update: (payload) => this.update(payload),
    refuse: () => (this.scripts = null),
  });

  override onInit(): void {
    // The header has had its turn in this pass, and looks at what is loading.
    this.after(0, () => this.copy.start());
    // The hub is back: it may never have got the question, and others may have changed something. Rooms and devices are
    // named here too.
    const { authSub, deviceUpdateSub, settingsUpdateSub } = this.socket;
    this.listen(merge(authSub(), deviceUpdateSub(), settingsUpdateSub()), () => this.copy.load());
  }

  update(payload: ScriptsPayload): void {
    if (this.scripts) this.scripts.update(payload);
    else this.scripts = new ScriptsModel(payload);
    this.copy.keep(payload);
    this.follow(this.scripts);
  }

  /** An editor in which nobody has typed shows what the hub has now. */
  private follow(model: ScriptsModel): void {
    const { selectedScript: open } = this;
    const now = model.findScript(open?.id);
    const isUntouched = !this.editor?.sending && !this.ui.uiInteraction.hasUnsavedChanges(this.frames);
    if (!open || !now || !this.isEditing || !isUntouched) return;
    if (jsonStringify(now.value) === jsonStringify(open.value)) return;
    this.selectedScript = now.copy();
    this.frames.title = now.name ?? '';
  }

  getScripts(): Promise<void> {
    return this.copy.load();
  }

  override onAdd(): void {
    if (this.scripts) this.edit(this.scripts.newScript());
  }

  /** The editor gets a copy: what is not saved is gone when it closes. */
  protected edit(script: Script): void {
    this.selectedScript = script.copy();
    this.frames.setCurrent('scripts', 'edit', script.name || this.ui.lcl.scripts.add);
  }

  protected run(row: ScriptListEntry): void {
    if (row.run_loading) return;
    row.run_loading = true;
    this.after(BEGINNING, () => (row.run_loading = false));
    this.ui.atOnce(this.socket.runScript(row.id)).catch((refusal: unknown) => {
      if (!refusal) this.ui.tellUnanswered();
    });
  }

  protected delete(row: ScriptListEntry): Promise<void> {
    return this.copy.delete(row, this.socket.deleteScript(row.id));
  }

  private get isEditing(): boolean {
    return this.frames.frameCurrent === 'scripts' && this.frames.subFrameCurrent === 'edit';
  }

  override onSave(): void {
    if (this.isEditing) this.editor?.save().catch(() => {});
  }

  protected saved({ scripts, upToDate }: SavedScript): void {
    // An answer without scenes says only that it is stored.
    if (scripts?.scripts) this.copy.hear(scripts)();
    else void this.getScripts();
    if (!upToDate) return;
    this.ui.needToSave(false);
    // Whoever has gone on is not called back.
    if (this.isEditing) this.close();
  }

  protected deleted(payload: ScriptsPayload): void {
    this.copy.hear(payload)();
    if (!this.isEditing) return;
    this.ui.needToSave(false);
    this.ui.clickBack();
  }

  private close(): void {
    const { selectedScript } = this;
    this.frames.setCurrent('scripts', 'scripts', this.ui.lcl.menu.scripts, true, () => {
      if (this.selectedScript === selectedScript) this.selectedScript = null;
    });
  }

  /** One step back within the page; false when there is none. */
  goBack(): boolean {
    const { subFrameCurrent } = this.frames;
    if (subFrameCurrent === 'scripts') return false;
    if (subFrameCurrent !== 'edit') {
      this.editor?.goBack();
      return true;
    }
    // Whoever leaves finds in the list what became of the scene: also of a save that nobody has answered.
    const look = () => this.getScripts();
    Promise.resolve(this.editor?.sending).then(look, look);
    this.close();
    return true;
  }
}
