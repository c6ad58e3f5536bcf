import type { HttpFailure } from '../../core/cloud/request.service';
import type { CloudServer } from '../../core/cloud/server-copy';
import { ENVIRONMENT } from '../../core/environment';
import { Visit } from '../../core/helpers/visit';
import type { BiometricStore } from '../../core/platform/biometric-store';
import { changeServers } from '../../core/servers/stored-servers';
import { findRecord, fromCopy, isOpen } from '../../core/ui/cloud-sync';
import type { InputDescriptor } from '../../ui-kit/base/forms';
import { createSheet, type Sheet, type WelcomePage } from './welcome-page';

interface CloudLoginReply {
  servers?: CloudServer[];
  user: { token: string; refresh_token?: string };
}

const AFTER_RESET = 1000;

/** Sign-in, registration and passwords of the cloud account. Whatever fails is said under the form. */
export class AccountForms {
  /** Built when it is known whether the device takes fingers or faces: a moment after the others. */
  loginForm?: Sheet;
  regForm!: Sheet;
  forgotForm!: Sheet;
  resetForm!: Sheet;
  busy = false;
  /** Ends with the form that is left: what was asked from it concerns nobody any more. */
  private readonly visit = new Visit();

  constructor(
    private readonly page: WelcomePage,
    private readonly biometrics: BiometricStore,
  ) {}

  /** In the current language. What was typed is gone. */
  async build(): Promise<void> {
    const { registration } = this.page.ui.lcl;
    const email = { name: 'email', type: 'email', title: registration.email, required: true };
    const password = { name: 'password', type: 'password', title: registration.password, required: true };
    const newPassword: InputDescriptor = { ...password, minLength: 8, autocomplete: 'new-password' };
    const confirmation = {
      ...newPassword,
      name: 'password_confirmation',
      title: registration.password_confirmation,
    };
    this.regForm = createSheet(this.page, [
      { ...email, autocomplete: 'username' },
      newPassword,
      confirmation,
    ]);
    this.forgotForm = createSheet(this.page, [{ ...email, autocomplete: 'email' }]);
    this.resetForm = createSheet(this.page, [{ name: 'code', hidden: true }, newPassword, confirmation]);

    const inputs: InputDescriptor[] = [
      { ...email, autocomplete: 'username' },
      { ...password, autocomplete: 'current-password' },
    ];
    if (await this.biometrics.available()) {
      inputs.push({ name: 'use_biometrics', type: 'checkbox', title: registration.use_biometrics });
    }
    this.loginForm = createSheet(this.page, inputs);
    if (this.page.mode === 'login') await this.startBiometricLogin();
  }

  /** Another form opens, or none. */
  leave(): void {
    this.visit.end();
    this.busy = false;
  }

  // ——— sign-in

  /** Fills in and sends what the owner's finger or face opens; else the form waits to be filled by hand. */
  async startBiometricLogin(): Promise<void> {
    // Before any wait: as soon as there is a form, `build` asks by itself.
    const form = this.loginForm?.form;
    if (!form) return;
    const wanted = Boolean(await this.page.storage.getBoolean('use_biometrics'));
    form.get('use_biometrics')?.setValue(wanted);
    if (!wanted || !(await this.biometrics.available())) return;
    try {
      const { email, password } = JSON.parse(await this.biometrics.load()) as Record<string, string>;
      form.patchValue({ email, password });
    } catch {
      return;
    }
    await this.login(true);
  }

  async login(fromBiometrics = false): Promise<void> {
    const { page } = this;
    const sheet = this.loginForm;
    if (!sheet || !this.check(sheet)) return;
    const user = sheet.form.value as { email: string; password: string; use_biometrics?: boolean };
    const reply = await this.send<CloudLoginReply>('v2/user/login', { user });
    if (!reply) return;

    await page.ui.enterAccount(reply.user, user.email);
    await this.takeServers(reply.servers ?? []);
    await this.keep('email', user.email);
    const declined = 'use_biometrics' in user && !user.use_biometrics;
    if ('use_biometrics' in user) await this.keep('use_biometrics', !declined);

    if (!fromBiometrics && !declined && (await this.biometrics.available())) {
      try {
        await this.biometrics.save(JSON.stringify(user));
      } catch {
        return;
      }
    }
    await this.goOn();
  }

  /** Connections that the account knows in plain form and this device does not. */
  private async takeServers(entries: NonNullable<CloudLoginReply['servers']>): Promise<void> {
    if (!entries.length) return;
    const { storage } = this.page;
    const { servers } = this.page.ui;
    const copies = entries.filter(isOpen);
    await changeServers(storage, servers, () => {
      for (const copy of copies) {
        const { id, email, url } = copy.serverData;
        // It may have another address here.
        if (servers.find(id!, email!, url!) ?? findRecord(servers, copy, copies)) continue;
        servers.add(fromCopy(copy));
      }
    });
  }

  // ——— registration

  async register(): Promise<void> {
    const { page, regForm } = this;
    if (!this.check(regForm)) return;
    const user = regForm.form.value as Record<'email' | 'password' | 'password_confirmation', string>;
    if (user.password !== user.password_confirmation) {
      page.ui.errors = { password_confirmation: true, message: page.ui.lcl.errors.pattern };
      return;
    }
    const reply = await this.send<CloudLoginReply>('v1/user', { user }, ({ errors }) => {
      const { username, message } = errors ?? {};
      if (username) page.ui.errors = { email: true, message: String(username) };
      else if (message) page.ui.errors = { message };
    });
    if (!reply) return;
    await page.ui.enterAccount(reply.user, user.email);
    await this.keep('email', user.email);
    await this.goOn();
  }

  /** What a full store does not take must not keep anybody out. */
  private keep(key: string, value: string | boolean): Promise<void> {
    return this.page.storage.set(key, value).catch(() => undefined);
  }

  /** The logo takes the place of the form: there is nothing to go back to. */
  private async goOn(): Promise<void> {
    this.page.mode = '';
    await this.page.load();
  }

  // ——— a new password

  forgotMode(): void {
    this.page.mode = 'forgot';
  }

  async forgot(): Promise<void> {
    const { ui } = this.page;
    if (!this.check(this.forgotForm)) return;
    this.busy = true;
    // Under a new password the copies are made anew.
    await changeServers(this.page.storage, ui.servers, () => ui.servers.forgot());
    const user = this.forgotForm.form.value as object;
    const reply = await this.send<{ message?: string }>('v1/user/forgot', { user });
    if (reply?.message) ui.errors = { message: reply.message, warning: true };
  }

  async reset(): Promise<void> {
    const { page } = this;
    if (!this.check(this.resetForm)) return;
    const reply = await this.send<{ message?: string }>('v1/user/reset', this.resetForm.form.value as object);
    // Also when it was refused: a reload must not bring back a link that has expired. The form still has its code.
    page.forgetLink();
    if (!reply) return;
    if (reply.message) page.ui.errors = { message: reply.message, warning: true };
    setTimeout(() => {
      if (page.mode === 'reset') page.setMode('login');
    }, AFTER_RESET);
  }

  private check({ form, inputs }: Sheet): boolean {
    if (!form.valid) this.page.ui.checkErrors(form, inputs);
    return form.valid && !this.busy;
  }

  /** Resolves with nothing when the cloud refused; what it said stands under the form then. */
  private async send<T>(
    path: string,
    body: object,
    onFailure = ({ errors }: HttpFailure) => {
      if (errors?.message) this.page.ui.errors = { message: errors.message };
    },
  ): Promise<T | null> {
    const { signal } = this.visit;
    this.busy = true;
    this.page.ui.errors = {};
    try {
      return await this.page.backend.request.post<T>(`${ENVIRONMENT.main_url}/site/${path}`, body, {
        ignoreError: true,
        signal,
      });
    } catch (failure) {
      if (!signal.aborted) onFailure(failure as HttpFailure);
      return null;
    } finally {
      if (!signal.aborted) this.busy = false;
    }
  }
}
