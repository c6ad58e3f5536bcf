/*
 * Describes the form in which a hub connection is edited: its values, its inputs and the clean-up
 * of a typed address. The fields that identify a hub are built apart from the options, so that
 * another form can ask for them alone; the full list puts them first. The editor creates its form
 * from that list and passes the address through the clean-up when it collects the values.
 */
import type { LocalizationDictionary } from '../assets/texts';
import { SECRET, type InputDescriptor } from '../ui-kit/base/forms';

/** What the editor's form holds. */
export interface ServerForm {
  id: string;
  name: string;
  url: string;
  email: string;
  key: string;
  active: boolean;
  cloudAutoConnect: boolean;
  enableNotifications: boolean;
  /**
   * A plain tick here, while the record holds a device id: the editor compares that id on filling
   * and writes this device's id or null on saving.
   */
  thisDeviceOnly: boolean;
  cloudCryptoEx: boolean;
  cloudCryptoKey: string;
  userId: string | number | null;
  serverId: string | number | null;
  position: number;
  imageUrl: string;
}

/** As people type and paste it: the scheme is often missing, and a browser's address ends with a slash. */
export function hubAddress(typed: string): string {
  const address = typed.trim().replace(/\/+$/, '');
  return address.includes('://') ? address : `http://${address}`;
}

/** The fields that make a connection, for every form that asks for them. */
export function connectionInputs({
  servers,
}: LocalizationDictionary): Record<'id' | 'name' | 'url' | 'email' | 'key', InputDescriptor> {
  return {
    id: {
      name: 'id',
      type: 'text_button',
      title: servers.id,
      button_title: servers.scan,
      placeholder: 'vesk-XXXXXX',
      required: true,
      latin: true,
    },
    name: { name: 'name', type: 'text', title: servers.name, required: true },
    url: {
      name: 'url',
      type: 'text',
      title: servers.address,
      placeholder: 'http://192.168.1.1',
      required: true,
    },
    email: { name: 'email', type: 'email', title: servers.login, required: true },
    key: { ...SECRET, name: 'key', title: servers.key, required: true, minLength: 64, maxLength: 64 },
  };
}

export function serverInputs(lcl: LocalizationDictionary): (InputDescriptor & { name: keyof ServerForm })[] {
  const { servers, zones } = lcl;
  const { id, name, url, email, key } = connectionInputs(lcl);
  const checkbox = (field: keyof ServerForm, title: string, more: Partial<InputDescriptor> = {}) => ({
    name: field,
    type: 'checkbox',
    title,
    ...more,
  });
  // A new field of ServerForm needs an entry here too: the editor fills the form with setValue,
  // which throws when keys and controls differ, and the cast below keeps the compiler from
  // noticing.
  return [
    id,
    name,
    url,
    email,
    key,
    checkbox('active', servers.active),
    checkbox('cloudAutoConnect', servers.cloud_auto_connect),
    checkbox('enableNotifications', servers.enable_notifications),
    checkbox('thisDeviceOnly', servers.this_device_only),
    checkbox('cloudCryptoEx', servers.cloud_crypto_ex, {
      description: servers.cloud_crypto_ex_description,
      visibleField: 'cloudAutoConnect',
    }),
    { ...SECRET, name: 'cloudCryptoKey', title: servers.cloud_crypto_key, visibleField: 'cloudCryptoEx' },
    { name: 'userId', hidden: true },
    { name: 'serverId', hidden: true },
    { name: 'position', type: 'text', title: zones.position },
    { name: 'imageUrl', type: 'file', title: servers.image_url },
  ] as (InputDescriptor & { name: keyof ServerForm })[];
}
