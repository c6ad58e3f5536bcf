/*
 * Loads the hub's devices grouped by zone and lets one be edited in a form. select() fills the
 * form and opens the networkEdit frame; goBack() only changes the frame, and the frame
 * subscription notices this and sends the form. Replies to loading and saving both pass through
 * update(), which replaces the list and the zone choices together. The editing flag ties opening
 * and leaving: it is set by the first and cleared before the save.
 */
import { Component } from '@angular/core';
import { dateText } from '../../core/helpers/dates';
import { BaseComponent } from '../../ui-kit/base/base.component';
import type { InputDescriptor } from '../../ui-kit/base/forms';
import { ButtonComponent } from '../../ui-kit/button/button.component';
import { FormComponent } from '../../ui-kit/form/form.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { LoaderComponent } from '../../ui-kit/loader/loader.component';

interface NetworkDevice {
  name: string;
  ip: string;
  mac: string;
  icon?: string;
  connected: boolean;
  zone_id: number | string;
  updated_at: string;
}

interface NetworkZone {
  id: number | string;
  title: string;
  items: NetworkDevice[];
}

interface NetworkList {
  items: NetworkZone[];
}

/** A reply that is not whole is none. */
function networkList(reply: unknown): NetworkList {
  const zones = (reply as NetworkList | null)?.items;
  // Checked before anything is assigned, so a malformed reply throws and leaves the previous list
  // in place; an empty array of zones passes.
  if (!Array.isArray(zones) || !zones.every((zone) => Array.isArray(zone?.items))) {
    throw new Error('Invalid network response');
  }
  return { items: zones };
}

/** The devices in the hub's network, by room. What is changed of one is saved when its page is left. */
@Component({
  selector: 'app-network',
  imports: [ButtonComponent, FormComponent, LoaderComponent, SvgIconComponent],
  templateUrl: './network.component.html',
  styleUrl: './network.component.css',
})
export class NetworkComponent extends BaseComponent {
  protected list?: NetworkList;
  /**
   * A counter, as a reload after authSub can overlap the first load: two running give 2, and the
   * first to finish leaves 1.
   */
  protected loading = 0;
  protected loadError = false;
  protected selected?: NetworkDevice;
  private editing = false;
  protected readonly inputs: InputDescriptor[] = [
    { name: 'name', title: this.ui.lcl.main.title, required: true },
    { name: 'zone_id', type: 'select', title: this.ui.lcl.main.zone, items: [], required: true },
    { name: 'ip', hidden: true },
    { name: 'updated_at', hidden: true },
    { name: 'mac', hidden: true },
  ];
  protected readonly form = this.createForm(this.inputs);

  override onInit(): void {
    this.listen(this.socket.authSub(), () => void this.updateData());
    // Back is one way out; on wide screens the menu beside the page is another.
    this.listen(this.frames.frameSub(), () => {
      if (!this.editing || this.frames.subFrameCurrent === 'networkEdit') return;
      // Cleared before saving, so that later frame changes do not send the same form again.
      this.editing = false;
      void this.save();
    });
    // The header has had its turn in this pass, and looks at what is loading.
    this.after(0, () => void this.updateData());
  }

  protected get zones(): NetworkZone[] {
    // Zones without devices are hidden here but stay in the list, from which update() still offers
    // them as a choice.
    return this.list?.items.filter(({ items }) => items.length) ?? [];
  }

  protected lastUpdate({ updated_at }: NetworkDevice): string {
    return dateText(new Date(updated_at), 'dd.MM.yyyy, HH:mm');
  }

  async updateData(): Promise<void> {
    this.loadError = false;
    this.loading++;
    this.ui.incLoading('network');
    try {
      this.update(await this.socket.getNetwork());
      const devices = this.list!.items.flatMap(({ items }) => items);
      this.error.log(`[network-load] result zones=${this.list!.items.length} devices=${devices.length}`);
    } catch {
      this.loadError = true;
      this.error.log('[network-load] failed');
    } finally {
      this.loading--;
      this.ui.stopLoading(null, 'network');
    }
  }

  private update(reply: unknown): void {
    this.list = networkList(reply);
    // Index 1 is the zone_id select, so the order of the inputs matters.
    this.inputs[1].items = this.list.items.map(({ id, title }) => ({ id, title }));
  }

  protected select({ item }: { item: NetworkDevice }): void {
    const { name, zone_id, mac } = item;
    this.selected = item;
    this.editing = true;
    this.form.patchValue({ name, zone_id, mac });
    this.frames.setCurrent('settings', 'networkEdit', name);
  }

  goBack(): boolean {
    if (this.frames.subFrameCurrent !== 'networkEdit') return false;
    this.frames.setCurrent('settings', 'network', this.ui.lcl.menu.network, true);
    return true;
  }

  /** What the hub does not take has been told; the list stays as it was. */
  private async save(): Promise<void> {
    try {
      this.update(await this.socket.saveNetwork(this.form.getRawValue()));
    } catch (error) {
      // A rejection without a reason means that no answer came, and the user has not been told
      // yet.
      if (!error) this.ui.tellUnanswered();
      this.error.log('[network-save] failed');
    }
  }
}
