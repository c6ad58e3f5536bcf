import { Component, inject, type DoCheck } from '@angular/core';
import { Zeroconf } from '../core/platform/zeroconf';
import { ServerRecord } from '../core/servers/server-list';
import { BaseComponent } from '../ui-kit/base/base.component';
import { ListComponent } from '../ui-kit/list/list.component';
import { unwatchHubs, watchHubs, type DiscoveredHub } from './discovered-hubs';
import { newConnectionKey } from './pairing';
import { ServerEditComponent, type EditedServer } from './server-edit.component';

type Row = (ServerRecord & { icon?: string; visible?: boolean }) | DiscoveredHub;

const isFound = (row: Row): row is DiscoveredHub => row.icon === 'save';

/** The saved hubs, and on phones those that are nearby and not saved yet. */
@Component({
  selector: 'app-servers',
  imports: [ListComponent, ServerEditComponent],
  templateUrl: './servers.component.html',
  styleUrl: '../ui-kit/base/pages.css',
})
export class ServersComponent extends BaseComponent implements DoCheck {
  protected servers: Row[] = [];
  /** Each visit has an editor of its own: one that still moves out must not show, or save, the next record. */
  protected opened?: { server: EditedServer; visit: number };

  private readonly zeroconf = inject(Zeroconf);
  private watching = false;
  private visits = 0;

  override onInit(): void {
    this.listen(this.ui.deviceReadySub(), () => this.onDeviceReady());
    if (this.ui.deviceReady) this.onDeviceReady();
  }

  /** The rows follow the saved list: what the cloud must agree to changes it after the editor has closed. */
  ngDoCheck(): void {
    const saved = this.servers.filter((row) => !isFound(row));
    const { items } = this.ui.servers;
    if (saved.length !== items.length || saved.some((row, place) => row !== items[place])) this.updateList();
  }

  override onDestroy(): void {
    if (this.watching) unwatchHubs(this.zeroconf);
  }

  /** Closes the editor; false when none is open. On wide screens the menu leads back to the list, too. */
  goBack(): boolean {
    const { opened } = this;
    if (this.frames.subFrameCurrent !== 'serverEdit') return false;
    const close = () => {
      if (this.opened === opened) this.opened = undefined;
    };
    this.frames.setCurrent('settings', 'servers', this.ui.lcl.menu.servers, true, close);
    return true;
  }

  protected onDeviceReady(): void {
    if (this.watching) return;
    this.watching = watchHubs(this.zeroconf, (id, address) =>
      this.newServer({ id, name: id, address, icon: 'save' }),
    );
  }

  private newServer(hub: DiscoveredHub): void {
    const known = this.servers.some(({ address }) => address === hub.address);
    if (!known) this.servers = [hub, ...this.servers];
  }

  private updateList(): void {
    const saved = this.ui.servers.items.map((record) => Object.assign(record, { icon: 'arrow_right' }));
    // What was found and is saved now would be saved a second time.
    const found = this.servers.filter((row) => isFound(row) && !saved.some(({ url }) => url === row.address));
    this.servers = [...found, ...saved];
  }

  protected choose(row: Row): void {
    if (isFound(row)) this.save(row);
    else this.edit(row);
  }

  private save({ id, name, address }: DiscoveredHub): void {
    this.open(newRecord({ id, name, url: address }), this.ui.lcl.servers.editing);
  }

  private edit(record: ServerRecord & { visible?: boolean }): void {
    record.visible = false;
    this.open(record, this.ui.lcl.servers.editing);
  }

  override onAdd(): void {
    this.open(newRecord({}), this.ui.lcl.servers.adding);
  }

  private open(record: EditedServer, title: string): void {
    this.opened = { server: record, visit: ++this.visits };
    this.frames.setCurrent('settings', 'serverEdit', title);
  }

  /** From the list only: the copy in the cloud stays, and the next sync brings the connection back. */
  protected delete(row: Row): void {
    if (!isFound(row)) void this.ui.removeHub(row);
  }
}

const newRecord = (fields: Partial<ServerRecord>): EditedServer =>
  Object.assign(new ServerRecord({ ...fields, active: true, key: newConnectionKey() }), { new: true });
