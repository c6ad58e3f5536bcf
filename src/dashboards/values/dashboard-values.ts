import { inject, Injectable } from '@angular/core';
import { dashboardEntry } from '../../core/helpers/hub-text';
import { isEmpty } from '../../core/helpers/is-empty';
import { resolveModelPath } from '../../core/home/model-path';
import { localizedRoomName } from '../../core/home/room-name';
import type { DashboardItem } from '../../core/records/dashboards';
import type { Room, RoomDevice } from '../../core/records/home';
import type { LiveData } from '../../core/records/live';
import { UiService } from '../../core/ui/ui.service';

/**
 * A text or value as the hub writes it into an item: one of the forms below, told apart in their order, or a plain value.
 * An object without any of these names holds a text for each language.
 */
interface ValueForms {
  /** Read from the live state. */
  model?: unknown;
  ident?: string;
  /** Joined from parts. */
  i18n_parts?: unknown;
  /** The name of a room or a device. */
  i18n_source?: { type?: string; id?: unknown } | null;
  /** The text is the fallback: the key means something to the hub alone. */
  i18n_key?: unknown;
  i18n_params?: Record<string, unknown> | null;
  fallback?: unknown;
  [language: string]: unknown;
}

/** What the values are read from. */
export interface ValueSources {
  readonly socket: { readonly data: LiveData };
  readonly rooms: Room[];
  readonly lc_code: string;
  findDeviceById(id: number): RoomDevice | null;
}

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;

export const textOf = (value: unknown): string => (isEmpty(value) ? '' : String(value));

/** Resolves what the hub writes into the items of a dashboard. Everything is read anew each time. */
@Injectable({ providedIn: 'root', useFactory: () => new DashboardValues(inject(UiService)) })
export class DashboardValues {
  constructor(private readonly home: ValueSources) {}

  /** A live value, for the device that is named or else for the item's own. */
  read(model: unknown, ident: unknown, item: DashboardItem | null): unknown {
    if (typeof model !== 'string') return undefined;
    const device = textOf(ident) || this.dashboardDefaultIdent(item);
    return resolveModelPath(this.home.socket.data, model, device ?? undefined);
  }

  dashboardDefaultIdent(item: DashboardItem | null): string | null {
    return item?.ident?.[0] ?? null;
  }

  dashboardValue(spec: unknown, item: DashboardItem | null, otherwise: unknown = ''): unknown {
    if (!isRecord(spec)) return spec ?? otherwise;
    const form = spec as ValueForms;
    if (form.model) {
      const value = this.read(form.model, form.ident, item);
      if (!isEmpty(value)) return value;
      return form.fallback === undefined ? otherwise : form.fallback;
    }
    if (Array.isArray(form.i18n_parts)) {
      return form.i18n_parts.map((part) => textOf(this.dashboardValue(part, item))).join('');
    }
    if (isRecord(form.i18n_source)) return this.nameOf(form, item, otherwise);
    if (form.i18n_key !== undefined) return this.filled(form, item, otherwise);
    return this.dashboardValue(dashboardEntry(form, this.home.lc_code), item, otherwise);
  }

  /** The title of a room in the chosen language, also where it stands in a text. */
  dashboardRoomTitle(spec: unknown, item: DashboardItem | null): string {
    const text = textOf(this.dashboardValue(spec, item));
    const room = this.home.rooms.find(
      ({ title, params }) => title === text || params?.name_ru === text || params?.name_en === text,
    );
    return localizedRoomName(text, this.home.lc_code, room?.params);
  }

  /** The item's title. Its n-th "$path$" shows the live value there for the item's n-th device. */
  getTitle(item: DashboardItem): string {
    const idents = [...(item.ident ?? [])];
    return textOf(this.dashboardValue(item['title'], item)).replace(/\$([^$]*)\$/g, (placeholder, path) => {
      const ident = idents.shift();
      if (ident === undefined) return placeholder;
      const value = this.read(path, ident, item);
      return isEmpty(value) || value === false ? '???' : String(value);
    });
  }

  private nameOf(form: ValueForms, item: DashboardItem | null, otherwise: unknown): unknown {
    const { type, id } = form.i18n_source!;
    if (type !== 'zone') {
      const device = type === 'device' ? this.home.findDeviceById(id as number) : null;
      return this.dashboardValue(device?.title || form.fallback, item, otherwise);
    }
    const room = this.home.rooms.find((zone) => String(zone.id) === String(id));
    const title = this.dashboardValue(room?.title || form.fallback, item, otherwise);
    return localizedRoomName(title as string, this.home.lc_code, room?.params);
  }

  private filled(form: ValueForms, item: DashboardItem | null, otherwise: unknown): unknown {
    const text = this.dashboardValue(form.fallback, item, otherwise);
    const params = Object.entries(form.i18n_params ?? {});
    if (!params.length) return text;
    return params.reduce(
      (filled, [name, value]) => filled.split(`:${name}`).join(textOf(this.dashboardValue(value, item))),
      textOf(text),
    );
  }
}
