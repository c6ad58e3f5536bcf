import { Component, ElementRef, inject, Input, ViewChild } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import { PairingScan } from '../../connections/pairing';
import { ScannerComponent } from '../../connections/scanner/scanner.component';
import { SshInstallerService } from '../../core/platform/ssh-installer.service';
import { SystemBrowser } from '../../core/platform/system-browser';
import { Zeroconf } from '../../core/platform/zeroconf';
import type { HubUser } from '../../core/records/catalogue';
import { readServers } from '../../core/servers/stored-servers';
import { BaseComponent } from '../../ui-kit/base/base.component';
import type { InputDescriptor } from '../../ui-kit/base/forms';
import { ButtonComponent } from '../../ui-kit/button/button.component';
import { CheckboxComponent } from '../../ui-kit/checkbox/checkbox.component';
import { FormComponent } from '../../ui-kit/form/form.component';
import { ListComponent } from '../../ui-kit/list/list.component';
import { LoaderComponent } from '../../ui-kit/loader/loader.component';
import { SafeHtmlPipe } from '../../ui-kit/safe-html/safe-html.pipe';
import { ConnectSteps } from './connect-steps';
import { HomeSteps } from './home-steps';
import { HubSteps } from './hub-steps';
import { InstallStep } from './install-step';
import type { SetupEntry, SetupStep, SetupStepId, StepArgument, Wizard } from './setup-step';

const START_FALLBACK = 1000;
const WAITING_MOVE = 100;
const SHORTEST_LOADING = 500;

/** Resuming at one of these needs no hub. */
const WITHOUT_HUB: SetupStepId[] = ['connect_select', 'sync_cloud', 'hub_install', 'hub_find'];

/**
 * The way from nothing to a home: a hub is found or chosen, its rooms are laid out, and the look is picked. This is the
 * engine that goes from step to step; what the steps do is in the files beside it.
 */
@Component({
  selector: 'app-config',
  imports: [
    ButtonComponent,
    CheckboxComponent,
    FormComponent,
    ListComponent,
    LoaderComponent,
    SafeHtmlPipe,
    ScannerComponent,
  ],
  templateUrl: './config.component.html',
  styleUrl: './config.component.css',
})
export class ConfigComponent extends BaseComponent implements Wizard {
  @Input() onlyChoosesHub = false;

  steps: SetupStep[] = [];
  step = 0;
  loading = 0;
  /** The saved connections are known: from now on the steps may change them. */
  protected started = false;
  selected1?: SetupEntry;
  /** Of the connected hub: tells who is an administrator. */
  users?: HubUser[];

  protected readonly connecting = new ConnectSteps(this, inject(Zeroconf));
  protected readonly hub = new HubSteps(this, this.connecting);
  protected readonly installing = new InstallStep(this, this.connecting, inject(SshInstallerService));
  protected readonly home = new HomeSteps(this);
  protected readonly pairing = new PairingScan(
    ({ login, key, server_id, server_address }) =>
      this.connecting.setValues(server_id, server_id, server_address, true, login, key),
    (error) => this.report(error),
  );

  @ViewChild('heading') private heading?: ElementRef<HTMLElement>;

  private readonly browser = inject(SystemBrowser);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef);
  private cancelFallback = () => {};
  /** Counts the works that showed the spinner: what an earlier one still does concerns nobody. */
  private work = 0;
  private ended = false;

  @ViewChild(ScannerComponent)
  protected set scanner(scanner: ScannerComponent | undefined) {
    this.pairing.scanner = scanner;
  }

  override onInit(): void {
    this.error.log('ConfigComponent.onInit');
    this.reload();
    this.open().catch((error: unknown) => this.report(error));
  }

  override onDestroy(): void {
    this.ended = true;
    this.work++;
    this.pairing.stopScan();
    this.connecting.end();
  }

  /** Nothing is shown before the saved connections are read: the steps store them. */
  private async open(): Promise<void> {
    const servers = await readServers(this.storage);
    if (servers) this.ui.servers = servers;
    // A store that takes nothing must not leave the screen empty. Only the next start would miss this.
    if (!this.onlyChoosesHub) await this.storage.setBool('config', true).catch(() => {});
    if (!this.platform.native || this.ui.deviceReady) return this.onDeviceReady();
    const ready = this.listen(this.ui.deviceReadySub(), () => start());
    const start = () => {
      ready.unsubscribe();
      this.cancelFallback();
      void this.onDeviceReady();
    };
    this.cancelFallback = this.after(START_FALLBACK, start);
  }

  private reload(): void {
    this.steps = [
      ...this.connecting.steps(),
      this.installing.step(),
      ...this.hub.steps(),
      ...this.home.steps(),
    ];
    for (const step of this.steps) if (step.inputs) step.form = this.createForm(step.inputs);
  }

  private async onDeviceReady(): Promise<void> {
    this.error.log('ConfigComponent.onDeviceReady');
    this.started = true;
    if (this.onlyChoosesHub) return this.connecting.showHubs();
    const stored = (await this.storage.getString('config-step')) as SetupStepId | undefined;
    const known = this.steps.some(({ id }) => id === stored);
    if (!stored || !known || WITHOUT_HUB.includes(stored)) {
      this.goNext(known ? stored : 'connect_select');
      return;
    }
    await this.whileLoading(async () => {
      const to = await this.connecting.connect().then(
        () => stored,
        () => 'hub_add' as const,
      );
      this.goNext(to, 'connect_select');
    });
  }

  get currentStep(): SetupStep {
    return this.steps[this.step];
  }

  getStep(id: SetupStepId): SetupStep {
    return this.steps.find((step) => step.id === id)!;
  }

  getForm(id: SetupStepId): FormGroup | undefined {
    return this.getStep(id)?.form;
  }

  setFormValue(id: SetupStepId, name: string, value: unknown): void {
    this.getForm(id)?.get(name)?.setValue(value);
  }

  // ——— moves

  /**
   * Goes to a step, or to the following one. A move that names the step it comes from is dropped when the user is
   * elsewhere by now; one without force waits until nothing loads.
   */
  goNext(to?: SetupStepId, from?: SetupStepId, force = false, back = false, argument?: StepArgument): void {
    if (this.ended || (from && from !== this.currentStep.id)) return;
    if (force) {
      this.stopWork();
    } else if (this.loading > 0) {
      const asked = from ?? this.currentStep.id;
      this.after(WAITING_MOVE, () => this.goNext(to, asked, force, back, argument));
      return;
    }
    this.step = to ? this.steps.findIndex(({ id }) => id === to) : this.step + 1;
    const { id, save } = this.currentStep;
    this.ui.errors = {};
    // A camera that still waits for permission must not open over another step.
    this.pairing.stopScan();
    // The buttons stand below long lists; the next step begins at its heading.
    this.element.nativeElement.scrollTop = 0;
    this.after(0, () => this.heading?.nativeElement.focus({ preventScroll: true }));
    this.load(back, argument);
    // Last, so that a chain of steps which are not for this user leaves the first one to resume at.
    if (save) void this.storage.set('config-step', id);
  }

  private load(back: boolean, argument?: StepArgument): void {
    const { load, admin, skip } = this.currentStep;
    if (!load) return;
    const me = this.users?.find((user) => user['key'] === this.storage.key);
    if (admin && me && me['is_admin'] === false) {
      if (back) this.goBack();
      else this.goNext(skip);
      return;
    }
    load(argument);
  }

  protected next(): void {
    const { form, inputs, next } = this.currentStep;
    if (form && this.step < this.steps.length - 1) {
      form.markAllAsTouched();
      if (!form.valid) {
        this.ui.checkErrors(form, inputs);
        return;
      }
    }
    if (next === true) this.goNext();
    else void next?.();
  }

  protected skip(): void {
    this.goNext(this.currentStep.skip, undefined, true);
  }

  goBack(): boolean {
    const { back } = this.currentStep;
    if (!back) return false;
    if (typeof back === 'function') back();
    else this.goNext(back, undefined, true, true);
    return true;
  }

  protected select(entry: SetupEntry): void {
    this.selected1 = entry;
    const { next } = this.currentStep;
    if (typeof next === 'function') void next();
  }

  /** The icon at an entry's end: it edits connections, and elsewhere does what the entry does. */
  protected edit(entry: SetupEntry): void {
    if (this.currentStep.id === 'hub_add') this.hub.edit(entry);
    else this.select(entry);
  }

  // ——— the spinner

  beginLoading(): number {
    const work = ++this.work;
    // One release for the end of the work, one for half a second: the later one hides the spinner.
    this.loading = 2;
    this.after(SHORTEST_LOADING, () => this.endLoading(work));
    return work;
  }

  endLoading(work: number): void {
    if (work === this.work) this.loading = Math.max(0, this.loading - 1);
  }

  stopWork(): void {
    this.work++;
    this.loading = 0;
  }

  async whileLoading(run: (wanted: () => boolean) => Promise<void>): Promise<void> {
    const work = this.beginLoading();
    try {
      await run(() => work === this.work);
    } finally {
      this.endLoading(work);
    }
  }

  isOver(): boolean {
    return this.ended;
  }

  report(error: unknown): void {
    const { message, errors } = error as { message?: string; errors?: { message?: string } };
    this.socket.onException(null, { type: 'error', message: errors?.message ?? message });
  }

  reportSilence(): void {
    this.report({ message: this.ui.lcl.errors.server_unavailable });
  }

  protected clickTextButton({ name }: InputDescriptor): void {
    if (name === 'id') void this.pairing.scan();
  }

  protected openUrl(address: string): void {
    this.browser.open(address).catch((error: unknown) => this.report(error));
  }
}
