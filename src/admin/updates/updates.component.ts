import { Component } from '@angular/core';
import { FormControl, FormGroup } from '@angular/forms';
import type { Subscription } from 'rxjs';
import { BaseComponent } from '../../ui-kit/base/base.component';
import type { InputDescriptor } from '../../ui-kit/base/forms';
import { ButtonComponent } from '../../ui-kit/button/button.component';
import { CheckboxComponent } from '../../ui-kit/checkbox/checkbox.component';
import { FormComponent } from '../../ui-kit/form/form.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { LoaderComponent } from '../../ui-kit/loader/loader.component';
import { SwitcherComponent } from '../../ui-kit/switcher/switcher.component';
import { untilAnswered } from '../until-answered';
import {
  actionOf,
  installPlan,
  isInstalled,
  PluginAction,
  type Plugin,
  type PluginCatalog,
} from './plugin-plan';
import { PluginRun } from './plugin-run';

const AUTO = 'auto';
const SILENT = { emitEvent: false };

/** Until somebody has seen how it has ended. */
let lastRun: PluginRun | undefined;

enum Active {
  unknown,
  notAvailable,
  available,
}

/** The hub's version and its plugins: what is there, what will change, and how far the hub is with it. */
@Component({
  selector: 'app-updates',
  imports: [
    ButtonComponent,
    CheckboxComponent,
    FormComponent,
    LoaderComponent,
    SvgIconComponent,
    SwitcherComponent,
  ],
  templateUrl: './updates.component.html',
  styleUrl: './updates.component.css',
})
export class UpdatesComponent extends BaseComponent {
  protected readonly Active = Active;
  protected readonly toggleButtons = [{ value: false }, { value: true }];
  protected active = Active.unknown;
  protected done = false;
  protected plugins: Plugin[] = [];
  protected updating = false;
  protected inputs: InputDescriptor[] = this.channelInputs();
  protected readonly form = this.createForm(this.inputs);
  protected formPlugins = new FormGroup<Record<string, FormControl>>({ [AUTO]: new FormControl(false) });

  private catalogEnvironment = '';
  /** The hub updates by itself. */
  private enabled = false;
  private ended = false;
  private branches: Record<string, Plugin[]> = {};
  private hints?: Subscription;

  override onInit(): void {
    this.listen(this.form.controls['environment'].valueChanges, (channel) => this.switchChannel(channel));
    void this.open();
  }

  override onDestroy(): void {
    this.ended = true;
    if (!this.saving) lastRun = undefined;
  }

  /** Of another hub nothing is shown. */
  protected get run(): PluginRun | undefined {
    return lastRun?.hub === this.storage.server_id ? lastRun : undefined;
  }

  protected get saving(): boolean {
    return this.run?.saving ?? false;
  }

  private async open(): Promise<void> {
    try {
      const reply = await untilAnswered(
        () => this.socket.getVersion(),
        () => !this.ended,
      );
      this.backend.serverVersion = reply?.version ?? null;
    } catch {
      this.active = Active.notAvailable;
      return;
    }
    if (this.ended) return;
    this.active = this.ui.checkServerVersion('>=1.1.165') ? Active.available : Active.notAvailable;
    if (this.active === Active.available) {
      this.listen(this.socket.authSub(), () => void this.reload());
      void this.reload();
      if (this.run?.saving) void this.follow(this.run);
    }
    const settings = await this.socket.getSettings().catch(() => null);
    if (settings && !settings.CLOUD_CONNECTED) this.active = Active.notAvailable;
  }

  // ——— the catalogue

  async reload(): Promise<void> {
    const ask = () => this.socket.getPlugins<PluginCatalog>();
    const catalog = await untilAnswered(ask, () => !this.ended).catch(() => null);
    // During a run the page stays as it is; whoever has come back to it needs a list all the same.
    if (!catalog || (this.saving && this.done)) return;
    // What others have changed is taken over; what somebody has chosen here stays.
    const { choices, channel, catalogEnvironment } = this;
    this.reloadData(catalog, choices);
    if (this.done && channel !== catalogEnvironment) {
      this.form.controls['environment'].setValue(channel, SILENT);
      this.switchChannel(channel, choices);
    }
    this.done = true;
  }

  private reloadData(catalog: PluginCatalog, choices: Record<string, unknown> = {}): void {
    this.catalogEnvironment = catalog.environment;
    this.enabled = Boolean(catalog.enabled);
    this.branches = catalog.branches ?? {};
    this.form.controls['environment'].setValue(catalog.environment, SILENT);
    this.setPlugins(catalog.plugins ?? [], { [AUTO]: catalog.enabled, ...choices });
  }

  /** Where the user wants something else than there is. */
  private get choices(): Record<string, unknown> {
    const values = this.formPlugins.getRawValue();
    const now: Record<string, unknown> = { [AUTO]: this.enabled };
    for (const plugin of this.plugins) now[plugin.id] = isInstalled(plugin);
    return Object.fromEntries(Object.entries(values).filter(([id, value]) => value !== now[id]));
  }

  /** Plugins keep the choices of `values`; the others are chosen when they are installed. */
  private setPlugins(plugins: Plugin[], values: Record<string, unknown>): void {
    this.plugins = plugins;
    const chosen = (plugin: Plugin) => {
      const value = values[plugin.id];
      return new FormControl(typeof value === 'boolean' ? value : isInstalled(plugin));
    };
    this.formPlugins = new FormGroup<Record<string, FormControl>>({
      ...Object.fromEntries(plugins.map((plugin) => [plugin.id, chosen(plugin)])),
      [AUTO]: new FormControl(Boolean(values[AUTO])),
    });
    this.hints?.unsubscribe();
    this.hints = this.listen(this.formPlugins.valueChanges, () => this.updateHints());
    this.updateHints();
    this.lock();
  }

  private updateHints(): void {
    for (const plugin of this.plugins) {
      plugin.action = actionOf(plugin, Boolean(this.formPlugins.controls[plugin.id].value));
    }
    this.markChanges();
  }

  /** Some plugins are in one channel alone: only `choices` know of those that were chosen there. */
  private switchChannel(channel: string, choices: Record<string, unknown> = {}): void {
    const plugins = Object.hasOwn(this.branches, channel) ? this.branches[channel] : null;
    if (plugins) this.setPlugins(plugins, { ...this.formPlugins.getRawValue(), ...choices });
    this.markChanges();
  }

  private markChanges(): void {
    if (this.saving || this.frames.subFrameCurrent !== 'updates') return;
    this.ui.needToSave(this.channel !== this.catalogEnvironment || Object.keys(this.choices).length > 0);
  }

  private get channel(): string {
    return this.form.controls['environment'].value;
  }

  protected get branchUnavailable(): boolean {
    return this.channel !== this.catalogEnvironment && !Object.hasOwn(this.branches, this.channel);
  }

  protected get availableUpdateCount(): number {
    return this.plugins.filter(({ action }) => action === PluginAction.update).length;
  }

  protected getAction({ action = PluginAction.none, version }: Plugin): string {
    const text = this.ui.lcl.updates[`action_${action}`];
    const withVersion = [PluginAction.install, PluginAction.update, PluginAction.latest].includes(action);
    // On narrow screens the number keeps its last word beside it.
    return withVersion ? `${text}\u00a0·\u00a0${version}` : text;
  }

  protected expand(plugin: Plugin): void {
    const open = !plugin.expanded;
    for (const other of this.plugins) other.expanded = false;
    plugin.expanded = open;
  }

  // ——— changing it

  async save(): Promise<void> {
    if (this.saving || this.branchUnavailable) return;
    const plan = installPlan(this.plugins, Boolean(this.formPlugins.controls[AUTO].value), this.channel);
    lastRun = new PluginRun(this.storage.server_id, this.plugins, (onProgress) =>
      this.socket.savePlugins<PluginCatalog>(plan, onProgress),
    );
    this.ui.needToSave(false);
    this.lock();
    await this.follow(lastRun);
  }

  private async follow(run: PluginRun): Promise<void> {
    const reply = await run.over;
    if (this.ended || run !== this.run) return;
    if (reply) this.reloadData(reply);
    this.lock();
    // The hub may have gone on without telling.
    if (run.installationInterrupted) void this.reload();
  }

  /** Nothing can be chosen during a run. */
  private lock(): void {
    const controls = [this.form.controls['environment'], ...Object.values(this.formPlugins.controls)];
    for (const control of controls) {
      if (this.saving) control.disable(SILENT);
      else control.enable(SILENT);
    }
  }

  async force_update(): Promise<void> {
    this.updating = true;
    this.ui.startLoading();
    await this.socket.forceUpdate({ environment: this.channel }).catch(() => undefined);
    this.ui.stopLoading();
    this.updating = false;
  }

  private channelInputs(): InputDescriptor[] {
    const { updates } = this.ui.lcl;
    const items = (['production', 'development'] as const).map((id) => ({ id, title: updates[id] }));
    return [
      {
        name: 'environment',
        type: 'select',
        title: updates.environment,
        items,
        defaultValue: 'production',
        required: true,
      },
    ];
  }
}
