/*
 * Runs the set-up script on another computer over SSH and opens the pairing form with the
 * credentials it printed. install() builds the request, run() carries it out and collects the
 * output, and follow() shows it and takes the result. The running promise belongs to the instance
 * and not to the open step, so an installation goes on when the user leaves, and explain() takes
 * it up again on return.
 */
import { ENVIRONMENT } from '../../core/environment';
import type { SshInstallRequest, SshInstallResult } from '../../core/platform/ssh-installer';
import type { SshInstallerService } from '../../core/platform/ssh-installer.service';
import type { ConnectSteps } from './connect-steps';
import { installCommand, readCredentials, type InstallCredentials } from './install-output';
import type { SetupStep, Wizard } from './setup-step';
import { SETUP_SETTINGS } from './setup-settings';

/** Seconds. */
const LIMIT = 1800;
const LATEST_LINES = 20;
/** So that the end can be read before the form opens. */
const SHOW_RESULT = 500;

/** Installs the hub's software on a computer of the user's. */
export class InstallStep {
  /**
   * Set from the start until follow() has shown the end. It may hold a promise that is long
   * settled, if the step was closed at that time.
   */
  private running?: Promise<SshInstallResult>;
  private output: string[] = [];
  /**
   * Draws the current output. follow() sets it and run() calls it with each piece of output, so
   * run() need not know whether the step is open.
   */
  private show?: () => void;

  constructor(
    private readonly wizard: Wizard,
    private readonly connecting: ConnectSteps,
    private readonly installer: SshInstallerService,
  ) {}

  step(): SetupStep {
    const { lcl, names } = this.wizard.ui;
    const { config, servers } = lcl;
    const { host, port, username, password } = SETUP_SETTINGS.ssh;
    // Before anybody types a password for nothing.
    if (!this.installer.available) {
      const title = config.hub_install_title;
      return { id: 'hub_install', title, text: [names.installOnPhone], back: 'connect_select' };
    }
    return {
      id: 'hub_install',
      title: config.hub_install_title,
      text: [],
      inputs: [
        {
          name: 'host',
          type: 'text',
          title: servers.address,
          placeholder: '192.168.1.1',
          defaultValue: host,
          required: true,
        },
        {
          name: 'port',
          type: 'text',
          title: servers.port,
          defaultValue: String(port),
          required: true,
          number: true,
        },
        {
          name: 'username',
          type: 'text',
          title: servers.username,
          placeholder: 'root',
          defaultValue: username,
          required: true,
        },
        {
          name: 'password',
          type: 'password',
          title: servers.password,
          defaultValue: password,
          autocomplete: 'off',
        },
        { name: 'params', type: 'text', title: config.hub_install_command, required: true },
      ],
      back: 'connect_select',
      load: () => this.explain(),
      next: () => this.install(),
    };
  }

  private explain(): void {
    // Back at an installation whose end has not been shown: it is followed again instead of
    // offering the form's text.
    if (this.running) {
      void this.follow(this.running);
      return;
    }
    this.say([this.wizard.ui.lcl.config.hub_install_text_0]);
    const port = this.wizard.getForm('hub_install')?.get('port');
    // Only an empty port gets the default; one that was typed stays.
    if (!port?.value) port?.setValue(String(SETUP_SETTINGS.ssh.port));
  }

  private say(text: string[]): void {
    Object.assign(this.wizard.getStep('hub_install'), { text, plain: true });
  }

  private install(): Promise<void> {
    const { host, port, username, password, params } = this.wizard.getForm('hub_install')!.value as Record<
      'host' | 'port' | 'username' | 'password' | 'params',
      string
    >;
    const command = installCommand(`${ENVIRONMENT.main_url}/setup`, params, password);
    // The form holds the port as text, so it is turned into a number here. The timeout is in
    // seconds, unlike that of the timer in run().
    const request = {
      host,
      port: parseInt(port, 10),
      username,
      password,
      privateKey: '',
      command,
      timeout: LIMIT,
    };
    // Shown until the first output arrives, which replaces it.
    this.output = [this.wizard.ui.lcl.config.hub_installing_title];
    this.running = this.run(request);
    return this.follow(this.running);
  }

  private async run(request: SshInstallRequest): Promise<SshInstallResult> {
    const { installer } = this;
    let lines: string[] = [];
    let limit: ReturnType<typeof setTimeout> | undefined;
    // A limit of our own beside the one in the request: 1800 seconds, or 1,800,000 milliseconds.
    // It ends the waiting with a message that tellFailure can show.
    const tooLong = new Promise<never>((_, reject) => {
      limit = setTimeout(() => reject({ message: 'SSH install timed out' }), LIMIT * 1000);
    });
    try {
      // Awaited before the installation starts, so that its first output has a listener.
      await installer.addListener(({ data }) => {
        // The newest comes first, and the twenty-first drops the oldest. The whole output for the
        // credentials comes from the result and not from here.
        lines = [data, ...lines].slice(0, LATEST_LINES);
        this.output = lines;
        this.show?.();
      });
      return await Promise.race([installer.install(request), tooLong]);
    } finally {
      // Runs after success and failure alike; otherwise the timer would stay for the rest of the
      // half hour.
      clearTimeout(limit);
      void installer.removeListeners();
    }
  }

  /** Shows an installation until it ends, and takes its result: also one that went on while the step was left. */
  private follow(running: Promise<SshInstallResult>): Promise<void> {
    const { config } = this.wizard.ui.lcl;
    return this.wizard.whileLoading(async (wanted) => {
      // Each visit puts its own function here, bound to its own wanted(), so output goes to the
      // visit that is still open.
      this.show = () => {
        if (wanted()) this.say(this.output);
      };
      this.show();
      try {
        const result = await running;
        // Leaves running set on purpose of the next visit: awaiting the settled promise again
        // gives the same result, which is then shown.
        if (!wanted()) return;
        this.say([config.hub_installing_title, `Status: ${statusOf(result)}`]);
        this.openCreds(readCredentials(result?.stdout ?? ''));
      } catch (failure) {
        if (!wanted()) return;
        this.tellFailure(failure as Partial<SshInstallResult> & { message?: string });
      }
      // Reached only when the end was shown, be it a result or a failure; after that the step
      // offers a new installation.
      this.running = this.show = undefined;
    });
  }

  private tellFailure({ message, stdout, stderr }: Partial<SshInstallResult> & { message?: string }): void {
    // A failure without a message gets the general text for a server that cannot be reached.
    const text = message || this.wizard.ui.lcl.errors.server_unavailable;
    const output = stdout ? stdout.split('\n') : [];
    this.say([text, ...output, ...(stderr ? ['stderr: ', ...stderr.split('\n')] : [])]);
    this.wizard.report({ message: text });
  }

  /** The pairing form opens with what the installer has said about the new hub. */
  openCreds({ identifier, url, email, key }: InstallCredentials): void {
    setTimeout(() => {
      // The user may have left during the half second, and must not be pulled into the form.
      if (this.wizard.currentStep.id !== 'hub_install') return;
      // The edit argument keeps prepare() from putting a new key and the stored names in place of
      // the values set next.
      this.wizard.goNext('hub_save', 'hub_install', true, false, { edit: true });
      this.connecting.setValues(identifier, 'VESK', url, true, email, key);
    }, SHOW_RESULT);
  }
}

/**
 * A code of 0, or a result without one, gives "OK"; a code of 2 gives "Error code 2", and no
 * result at all "Error code unknown".
 */
function statusOf(result: SshInstallResult | undefined): string {
  if (result && !result.code) return 'OK';
  return `Error code ${result?.code ?? 'unknown'}`;
}
