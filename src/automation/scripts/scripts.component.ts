import { Component, ViewChild } from '@angular/core';
import { merge } from 'rxjs';
import { isStill } from '../../core/helpers/record-saver';
import { BaseComponent } from '../../ui-kit/base/base.component';
import { FrameComponent, FrameContentDirective } from '../../ui-kit/frame/frame.component';
import { ListComponent } from '../../ui-kit/list/list.component';
import { CopyWaitComponent } from '../copy-wait.component';
import { deleteScene } from '../deletion';
import { HubCopy } from '../hub-copy';
import { sceneGist, type ScriptsPayload } from './payload';
import { ScriptEditComponent, type SavedScript } from './script-edit.component';
import { ScriptsModel, type Script, type ScriptListEntry } from './scripts-model';

/** A deleted row has time to leave. */
const LEAVING = 500;
/** Where the answer has been lost, a scene can be begun again. */
const PATIENCE = 5000;
/** So long a start may wait for the list. */
const SOON = 500;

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

  /** Left while it was saved. */
  private underWay: Script | null = null;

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
  }

  getScripts(): Promise<void> {
    return this.copy.load();
  }

  override onAdd(): void {
    if (this.scripts) this.edit(this.scripts.newScript());
  }

  /** The editor gets a copy: what is not saved is gone when it closes. */
  protected edit(script: Script): void {
    // Whoever comes back before the hub has answered finds it as it was decided.
    const known = script.id && script.id === this.underWay?.id ? this.underWay : script;
    this.selectedScript = known.copy();
    this.frames.setCurrent('scripts', 'edit', script.name || this.ui.lcl.scripts.add);
  }

  /** Long enough to be seen: nothing else on the page tells that the scene has begun. */
  protected async run(row: ScriptListEntry): Promise<void> {
    // A second tap while it begins is none.
    if (row.run_loading) return;
    row.run_loading = true;
    const begun = this.begin(row.script).catch((refusal: unknown) => {
      if (!refusal) this.ui.tellUnanswered();
    });
    await Promise.race([begun, new Promise((done) => this.after(PATIENCE, () => done(null)))]);
    this.after(LEAVING, () => (row.run_loading = false));
  }

  private async begin(script: Script): Promise<void> {
    const { ui, socket, copy } = this;
    // Nobody waits for a slow line to tell: then it is as it was read.
    if (copy.isOld) await Promise.race([copy.load(), new Promise((done) => setTimeout(done, SOON))]);
    const now = this.scripts?.findScript(script.id);
    if (now && isStill(sceneGist(script), sceneGist(now))) await ui.atOnce(socket.runScript(script.id!));
    else
      this.error.onException('error', now ? ui.names.changedByOthers : ui.names.deletedByOthers, 'scripts');
  }

  protected async delete(row: ScriptListEntry): Promise<void> {
    row.delete_loading = true;
    const reply = await deleteScene(this, row.script);
    row.delete_loading = false;
    if (!reply) return;
    row.hidden = true;
    this.after(LEAVING, this.copy.hear(reply));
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
    const { selectedScript } = this;
    const look = () => {
      if (this.underWay === selectedScript) this.underWay = null;
      void this.getScripts();
    };
    const sending = this.editor?.sending;
    if (sending) this.underWay = selectedScript;
    Promise.resolve(sending).then(look, look);
    this.close();
    return true;
  }
}
