import { Component, inject, Input, ViewChild } from '@angular/core';
import { ImageCropperComponent, type ImageCroppedEvent, type LoadedImage } from 'ngx-image-cropper';
import { isCloudAddress } from '../core/environment';
import { ServerRecord, type ServerFields } from '../core/servers/server-list';
import { BaseComponent } from '../ui-kit/base/base.component';
import type { InputDescriptor } from '../ui-kit/base/forms';
import { ButtonComponent } from '../ui-kit/button/button.component';
import { DeleteButtonComponent } from '../ui-kit/delete-button/delete-button.component';
import { FormComponent } from '../ui-kit/form/form.component';
import type { FileSelection } from '../ui-kit/input/input.component';
import { PairingScan } from './pairing';
import { PushRegistrar } from './push-registrar';
import { ScannerComponent } from './scanner/scanner.component';
import { hubAddress, serverInputs, type ServerForm } from './server-inputs';

/** A record that was made for the editor is new until it is saved. */
export type EditedServer = ServerRecord & { new?: boolean };

/** Edits one saved connection: by hand, from a pairing code or from a hub found nearby. */
@Component({
  selector: 'app-server-edit',
  imports: [ButtonComponent, DeleteButtonComponent, FormComponent, ImageCropperComponent, ScannerComponent],
  templateUrl: './server-edit.component.html',
  styleUrl: './server-edit.component.css',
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
  /** The record as it is in the saved list, once this save has put it there. */
  private saved?: ServerRecord;
  private saving = false;
  private closed = false;

  @ViewChild(FormComponent) private formView?: FormComponent;

  @ViewChild(ScannerComponent)
  protected set scanner(scanner: ScannerComponent | undefined) {
    this.pairing.scanner = scanner;
  }

  override onInit(): void {
    this.fill(this.server);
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

    // The cloud files what comes now under the edited hub, not under the one in use.
    this.backend.setServerId(model.id!);
    this.push.register(model);
    const uploaded = this.upload(model);
    if (!isCloudAddress(model.url!)) await this.greet(model, uploaded);
    this.backend.setServerId(servers.defaultId ?? '');

    // While the hub was asked, the user may have deleted it or gone to another one.
    if (!this.server.new && !servers.items.includes(this.server)) return;
    if (servers.default !== hubInUse) model.active = !this.server.new && this.server.active;
    this.finish(model);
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

  /** Asks the hub whether it is there. It may hand out the key of the strong protocol; silence stops nothing. */
  private async greet(model: ServerFields, uploaded: Promise<void>): Promise<void> {
    this.ui.startLoading();
    this.ui.loading_ex++;
    // Which hub is in use changes at the end: until then a restart must find the former one.
    const { active } = this.server;
    if (!this.server.new) this.ui.servers.update(this.server, { ...model, active });
    const hello = { email: model.email!, key: model.key!, crypto: model.cloudCryptoEx };
    const reply = await this.backend.hello(`${model.url}/api`, hello).catch(() => null);
    if (model.cloudCryptoEx && reply?.key) {
      model.cloudCryptoKey = reply.key;
      // After the first one, or the cloud would make a second copy.
      await uploaded;
      void this.upload(model);
    }
    this.ui.stopLoading();
    this.ui.loading_ex = 0;
  }

  private async upload(model: ServerFields): Promise<void> {
    const reply = await this.ui.saveCloudServer(model).catch(() => null);
    const id = reply?.server?.id;
    if (!id) return;
    model.serverId = id;
    if (!this.saved) return;
    this.saved.serverId = id;
    await this.storage.setObject('servers', this.ui.servers);
  }

  private finish(model: ServerFields): void {
    const { servers } = this.ui;
    if (model.active) for (const record of servers.items) record.active = false;
    if (this.server.new) {
      this.saved = servers.add(model);
    } else {
      servers.update(this.server, model);
      this.saved = this.server;
    }
    void this.storage.setObject('servers', servers);
    void this.storage.set('server', servers.defaultUrl ?? null);
    if (servers.default) this.ui.setServer();
    // A hub may take its time to answer: the user need not wait here.
    if (!this.closed) this.ui.backSubject.next(null);
  }

  // ——— delete

  protected async delete(): Promise<void> {
    if (this.closed) return;
    const { id, serverId } = this.server;
    const removed =
      this.storage.settings.cloudSyncDisconnected || !serverId
        ? Promise.resolve()
        : this.backend.deleteServer(serverId, id);
    this.ui.backSubject.next(null);
    // While the copy is in the cloud the next sync would bring the connection back: then it stays here too.
    await removed.then(
      () => this.ui.removeHub(this.server),
      () => undefined,
    );
  }
}
