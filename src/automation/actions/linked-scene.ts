import { refuseWrongStep, saveScene } from '../scripts/save-scene';
import type { ScriptsPayload } from '../scripts/payload';
import {
  Script,
  ScriptsModel,
  type ScriptDeviceFunction,
  type ScriptStep,
  type ScriptZone,
} from '../scripts/scripts-model';
import type { AutomationRule } from './model/automation-rule';
import type { RulesPage } from './rules-page';

/**
 * The scene that the edited rule runs. A rule that does one thing with a device grows into a scene when it gets a second
 * one: the first becomes the scene's first step, and the save stores the scene, then the rule that runs it.
 */
export class LinkedScene {
  /** The catalogue: what steps can be made of, and the scenes as the hub has them. */
  scripts: ScriptsModel | null = null;
  /** The scene in the editor: a copy of its own. */
  selectedScript: Script | null = null;
  selectedScriptZone: ScriptZone | null = null;
  /** What the rule does so far, as a scene: it becomes one with the next step. */
  private seedling: Script | null = null;
  /** On its way, and nothing to show yet. */
  scriptLoading = false;
  /** It differs from what the hub has. */
  scriptChanged = false;
  /** Its next step waits for the catalogue. */
  adding: AutomationRule | null = null;

  private catalogRequest: Promise<ScriptsModel> | null = null;
  private pendingScript: Promise<Script | null> | null = null;

  constructor(private readonly page: RulesPage) {}

  get scriptCatalogLoaded(): boolean {
    return this.scripts !== null;
  }

  /** Another rule, or another target. Meanwhile others may have named or deleted what steps can be made of. */
  reset(): void {
    this.scripts = null;
    this.selectedScript = this.seedling = null;
    this.scriptLoading = false;
    this.scriptChanged = false;
  }

  // ——— the scene that the rule runs already

  preloadSelectedActionScript(): Promise<Script | null> {
    const rule = this.page.selectedAction;
    const id = sceneIdOf(rule);
    if (!rule || !id) {
      this.selectedScript = null;
      this.scriptLoading = false;
      return Promise.resolve(null);
    }
    // Only what the hub has just told can be changed: a copy from before would be saved over newer steps.
    this.scriptLoading = true;
    const pending = this.fetchScript(rule, id).finally(() => {
      if (this.pendingScript !== pending) return;
      this.pendingScript = null;
      this.scriptLoading = false;
    });
    this.pendingScript = pending;
    return pending;
  }

  private async fetchScript(rule: AutomationRule, id: number): Promise<Script | null> {
    try {
      const payload = await this.page.socket.getScript<ScriptsPayload>(id);
      const fetched = new ScriptsModel(payload).findScript(id);
      // The answer belongs to the rule that asked.
      if (this.page.selectedAction !== rule || sceneIdOf(rule) !== id) return null;
      if (this.scriptChanged && this.selectedScript?.id === id) return this.selectedScript;
      this.selectedScript = fetched && this.mergeScriptIntoFullModel(fetched).copy();
      return this.selectedScript;
    } catch {
      return null;
    }
  }

  // ——— the catalogue

  /** Brings the catalogue up to date with what the hub has said of one scene. */
  mergeScriptIntoFullModel(scene: Script): Script {
    const { scripts } = this;
    if (!scripts) return scene;
    let own = scripts.findScript(scene.id);
    if (!own) {
      own = Object.assign(scripts.newScript(), { id: scene.id });
      scripts.scripts.push(own);
    }
    own.name = scene.name;
    own.is_notification = scene.is_notification;
    own.actions = scene.actions.map(({ id, device_function_id, parameter, delay }) =>
      scripts.newAction({ id, device_function_id, parameter, delay }),
    );
    return own;
  }

  async loadScriptCatalog(): Promise<ScriptsModel> {
    return this.scripts ?? this.getScriptsLoadingPromise();
  }

  private getScriptsLoadingPromise(): Promise<ScriptsModel> {
    this.catalogRequest ??= this.page.socket
      .getScriptCatalog<ScriptsPayload>()
      .then((payload) => (this.scripts = new ScriptsModel(payload)))
      .finally(() => (this.catalogRequest = null));
    return this.catalogRequest;
  }

  // ——— one more thing to do

  async addDeviceActionToScript(): Promise<void> {
    const rule = this.page.selectedAction;
    if (!rule || rule.device_name === 'push') return;
    const { ui } = this.page;
    const isScene = rule.device_name === 'scripts';
    // One that could not be had is asked for again.
    const awaited = isScene
      ? (this.pendingScript ?? this.selectedScript ?? this.preloadSelectedActionScript())
      : null;
    this.adding = rule;
    ui.startLoading();
    try {
      const [scripts, scene] = await Promise.all([this.loadScriptCatalog(), awaited]);
      // Whoever has gone on meanwhile is not called back.
      if (this.page.selectedAction !== rule || ui.frames.subFrameCurrent !== 'action') return;
      // Its steps find their devices in the catalogue; what was changed meanwhile stays.
      const known = this.selectedScript ?? scene;
      if (known && known.parent !== scripts) this.selectedScript = new Script(scripts, known);
      this.seedling = this.selectedScript || isScene ? null : this.seedlingOf(scripts, rule);
      if (!this.selectedScript && !this.seedling) {
        this.page.socket.onException(null, { type: 'error', message: ui.lcl.main.provider_not_found });
        return;
      }
      this.selectedScriptZone = null;
      ui.frames.setCurrent('actions', 'actionScriptActionZones', ui.lcl.zones.select);
    } catch {
      // The hub's own message is on the screen.
    } finally {
      if (this.adding === rule) this.adding = null;
      ui.stopLoading();
    }
  }

  /** A new scene whose first step is what the rule has done so far. */
  private seedlingOf(scripts: ScriptsModel, rule: AutomationRule): Script | null {
    const step = this.createScriptActionFromAutomationAction();
    if (!step) return null;
    const name = rule.name || rule.actionTitle.trim();
    return Object.assign(scripts.newScript(), { name, is_notification: false, actions: [step] });
  }

  createScriptActionFromAutomationAction(): ScriptStep | null {
    const { scripts } = this;
    const rule = this.page.selectedAction;
    const device = scripts?.devices.find(({ ident }) => ident === rule?.device_name);
    const found = device?.device_functions.find(({ code }) => code === rule?.action_name);
    if (!scripts || !found) return null;
    return scripts.newAction({ device_function_id: found.id, parameter: rule?.device_parameter });
  }

  selectScriptActionZone(zone: ScriptZone): void {
    const { ui } = this.page;
    this.selectedScriptZone = zone;
    ui.frames.setCurrent('actions', 'actionScriptZoneActions', ui.lcl.actions.select);
  }

  selectScriptDeviceAction({ id }: ScriptDeviceFunction): void {
    const { scripts, page } = this;
    const scene = this.selectedScript ?? this.seedling;
    // A second tap while the page leaves is none.
    const isOpen = page.ui.frames.subFrameCurrent === 'actionScriptZoneActions';
    if (!scripts || !scene || !isOpen) return;
    scene.open = scripts.newAction({ device_function_id: id });
    scene.actions.push(scene.open);
    this.selectedScript = scene;
    page.selectedCondition = null;
    page.backToEditor(() => (this.selectedScriptZone = null));
    this.markScriptChanged();
  }

  /** The mark belongs to the editor: there the question is asked. */
  markScriptChanged(): void {
    this.scriptChanged = true;
    this.page.markChanged();
  }

  // ——— save

  /** A scene that was made for a rule goes again when the hub does not take the rule. */
  async saveWith<Reply>(saveRule: () => Promise<Reply>): Promise<Reply> {
    const isNew = !this.selectedScript?.id;
    const scene = await this.saveSelectedScriptIfNeeded();
    try {
      return await saveRule();
    } catch (refusal) {
      if (refusal && scene?.id && isNew) {
        await this.page.socket.deleteScript(scene.id).then(
          () => delete scene.id,
          () => {},
        );
      }
      throw refusal;
    }
  }

  /** Comes before the save of the rule, which must name the scene. Rejects when there is no scene to name. */
  async saveSelectedScriptIfNeeded(): Promise<Script | null> {
    const rule = this.page.selectedAction;
    if (this.selectedScript?.id && rule?.device_name !== 'scripts') {
      this.selectedScript = null;
      this.scriptChanged = false;
    }
    const { selectedScript: scene, scripts } = this;
    if (!rule || !scene || (scene.id && !this.scriptChanged)) return null;
    if (refuseWrongStep(this.page, scene)) throw new Error('A step has no sensible value');
    const reply = await saveScene(this.page, scene, scripts?.scripts ?? [], true);
    if (!scene.id) throw reply;
    this.mergeScriptIntoFullModel(scene);
    this.setActionScript(rule, scene);
    if (this.selectedScript === scene) this.scriptChanged = false;
    return scene;
  }

  setActionScript(rule: AutomationRule, scene: Script): void {
    const { actions } = this.page;
    if (!actions || !scene.id) return;
    const { id, action } = actions.ensureScriptActionType({ id: scene.id, name: scene.name });
    const scenes = actions.devices.find(({ ident }) => ident === 'scripts');
    Object.assign(rule, {
      device_name: 'scripts',
      action_name: action,
      device_parameter: null,
      action_id: id,
      // Left as it was, the rule would also stand under its old device.
      device_id: scenes?.id ?? -1,
    });
  }
}

/** The scene that a rule runs; 0 for any other rule. */
const sceneIdOf = (rule: AutomationRule | null): number =>
  rule?.device_name === 'scripts' ? parseInt(rule.action_name ?? '', 10) || 0 : 0;
