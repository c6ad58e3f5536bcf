import { Component, inject, Input, ViewChild } from '@angular/core';
import { ImageCropperComponent, type ImageCroppedEvent, type LoadedImage } from 'ngx-image-cropper';
import { isCloudAddress } from '../core/environment';
import { PushRegistrar } from '../core/platform/push-registrar';
import { ServerRecord, type ServerFields } from '../core/servers/server-list';
import { changeServers } from '../core/servers/stored-servers';
import { BaseComponent } from '../ui-kit/base/base.component';
import type { InputDescriptor } from '../ui-kit/base/forms';
import { ButtonComponent } from '../ui-kit/button/button.component';
import { DeleteButtonComponent } from '../ui-kit/delete-button/delete-button.component';
import { FormComponent } from '../ui-kit/form/form.component';
import type { FileSelection } from '../ui-kit/input/input.component';
import { PairingScan } from './pairing';
import { ScannerComponent } from './scanner/scanner.component';
import { hubAddress, serverInputs, type ServerForm } from './server-inputs';

/** A record that was made for the editor is new until it is saved. */
export type EditedServer = ServerRecord & { new?: boolean };

/** What the hub must know to let the client in. */
const LINE = ['id', 'url', 'email', 'key'] as const;

/** Edits one saved connection: by hand, from a pairing code or from a hub found nearby. */
@Component({
  selector: 'app-server-edit',
  imports: [ButtonComponent, DeleteButtonComponent, FormComponent, ImageCropperComponent, ScannerComponent],
  templateUrl: './server-edit.component.html',
  styleUrl: './server-edit.component.css',
  // What was corrected while the hub is asked would be lost.
  host: { '[inert]': 'saving' },
})
export class ServerEditComponent extends BaseComponent {
  @Input({ required: true }) server!: EditedServer;

  protected readonly inputs: InputDescriptor[] = serverInputs(this.ui.lcl);
  protected readonly form = this.createForm(this.inputs);
  /** The picture file chosen in this visit, as a data URL. */
  protected imageInput = '';
  protected imageOutput = '';
  /** Its width by its height: a tall one must fit in as well. */
  protected imageRatio = 1;
  protected readonly pairing = new PairingScan(
    ({ login, key, auth_key, server_id, server_address }) => {
      this.fill({
        id: server_id,
        name: server_id,
        url: server_address,
        active: true,
        email: login,
        key,
        cloudAutoConnect: true,
        cloudCryptoEx: Boolean(auth_key),
        cloudCryptoKey: auth_key,
      });
    },
    (error) => this.socket.onException(null, { type: 'error', message: (error as Error).message }),
  );

  private readonly push = inject(PushRegistrar);
  protected saving = false;
  private closed = false;

  @ViewChild(FormComponent) private formView?: FormComponent;

  @ViewChild(ScannerComponent)
  protected set scanner(scanner: ScannerComponent | undefined) {
    this.pairing.scanner = scanner;
  }

  override onInit(): void {
    this.fill(this.server);
    this.listen(this.form.valueChanges, () => this.ui.needToSave(true));
  }

  override onSave(): void {
    void this.save();
  }

  override onBack(): void {
    this.closed = true;
  }

  override onDestroy(): void {
    this.closed = true;
    this.pairing.stopScan();
    this.ui.loading_ex = 0;
  }

  private fill(record: ServerFields): void {
    const { deviceIdOrRandomId } = this.storage;
    this.form.setValue({
      id: record.id ?? '',
      name: record.name ?? '',
      url: record.url ?? '',
      email: record.email ?? '',
      key: record.key ?? '',
      active: record.active ?? false,
      cloudAutoConnect: record.cloudAutoConnect ?? false,
      enableNotifications: record.enableNotifications ?? true,
      thisDeviceOnly: Boolean(record.thisDeviceOnly) && record.thisDeviceOnly === deviceIdOrRandomId,
      cloudCryptoEx: record.cloudCryptoEx ?? false,
      cloudCryptoKey: record.cloudCryptoKey ?? '',
      userId: record.userId ?? null,
      serverId: record.serverId ?? null,
      position: record.position ?? 0,
      imageUrl: '',
    } satisfies ServerForm);
    this.imageOutput = record.imageUrl ?? '';
    this.formView?.updateInputs();
  }

  // ——— the picture

  protected fileChangeEvent({ contents, type }: FileSelection): void {
    this.imageInput = `data:${type};base64,${contents}`;
    this.ui.needToSave(true);
  }

  protected imageLoaded({ transformed }: LoadedImage): void {
    this.imageRatio = transformed.size.width / transformed.size.height;
  }

  protected imageCropped({ base64 }: ImageCroppedEvent): void {
    if (base64) this.imageOutput = base64;
  }

  // ——— save

  protected async save(): Promise<void> {
    if (this.saving || this.closed) return;
    if (!this.form.valid) {
      this.ui.checkErrors(this.form, this.inputs);
      return;
    }
    this.saving = true;
    const model = this.collect();
    const { servers } = this.ui;
    const hubInUse = servers.default;
    const mustGreet = !isCloudAddress(model.url!) && this.isOtherLine(model);

    const record = await this.store(model);
    if (!this.closed) this.ui.needToSave(false);
    this.push.register(record);
    this.ui.syncChange();
    if (mustGreet) await this.greet(record);

    // While the hub was asked, the user may have deleted it or gone to another one.
    if (!servers.items.includes(record)) {
      this.saving = false;
      return;
    }
    // Or on to another page: a change of homes would take away what he does there.
    if (this.closed && record !== hubInUse) return;
    if (servers.default === hubInUse) {
      // The only hub stays in use: there is no other one to choose.
      const isOnly = record === hubInUse && servers.items.length === 1;
      const isWanted = this.closed || model.active || isOnly;
      await changeServers(this.storage, servers, () =>
        isWanted ? servers.use(record) : (record.active = false),
      );
    }
    void this.storage.set('server', servers.defaultUrl ?? null);
    // A hub may take its time to answer: the user need not wait here.
    if (!this.closed) this.ui.backSubject.next(null);
    this.ui.setServer();
  }

  private collect(): ServerFields {
    const form = this.form.getRawValue() as ServerForm;
    return {
      ...form,
      id: form.id.trim(),
      url: hubAddress(form.url),
      thisDeviceOnly: form.thisDeviceOnly ? this.storage.deviceIdOrRandomId : null,
      imageUrl: this.imageOutput,
    };
  }

  /** The hello carries login and key through the home's network: a hub that knows them is not told again. */
  private isOtherLine(model: ServerFields): boolean {
    const { server } = this;
    const wantsKey = model.cloudCryptoEx && !(server.cloudCryptoEx && model.cloudCryptoKey);
    return Boolean(server.new || wantsKey) || LINE.some((field) => model[field] !== server[field]);
  }

  /** Which hub is in use changes at the end: until then a restart must find the former one. */
  private async store(model: ServerFields): Promise<ServerRecord> {
    const { servers } = this.ui;
    let record: ServerRecord = this.server;
    await changeServers(this.storage, servers, () => {
      // The copy's number is the list's to know: it may have come while the editor was open.
      const { serverId: _id, userId: _user, ...fields } = model;
      // A new one, or one that was deleted in another window: who saves it here wants it.
      if (!servers.items.includes(record)) {
        record = servers.add({ ...fields, active: false });
        return;
      }
      // With a key of his own it is his who is signed in.
      const otherAccount = record.key === model.key ? record.otherAccount : null;
      servers.edit(record, {
        ...fields,
        active: record.active,
        // The way back in for a hub that has got an older firmware.
        seals: null,
        ...(record.otherAccount && { otherAccount }),
      });
    });
    return record;
  }

  /** Asks the hub whether it is there. It may hand out the key of the strong protocol; silence stops nothing. */
  private async greet(record: ServerRecord): Promise<void> {
    const { email, key, cloudCryptoEx } = record;
    this.ui.startLoading();
    this.ui.loading_ex++;
    const hello = { email, key, crypto: cloudCryptoEx };
    const reply = await this.backend.hello(`${record.url}/api`, hello, record.id).catch(() => null);
    const cloudCryptoKey = cloudCryptoEx && reply?.key;
    if (cloudCryptoKey) {
      await changeServers(this.storage, this.ui.servers, () =>
        this.ui.servers.edit(record, { cloudCryptoKey }),
      );
      this.ui.syncChange();
    }
    this.ui.stopLoading();
    this.ui.loading_ex = 0;
  }

  // ——— delete

  protected async delete(): Promise<void> {
    if (this.closed) return;
    const { server, ui } = this;
    ui.backSubject.next(null);
    // While the copy is in the cloud the next sync would bring the connection back: then it stays here too.
    if (await ui.deleteServerCopy(server)) await ui.removeHub(server);
  }
}
