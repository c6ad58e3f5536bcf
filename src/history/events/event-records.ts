import type { EventAction } from './details/event-actions';

/** A zone as the journal names it. */
export interface EventZone {
  id: number;
  name: string;
}

/** One page of the journal. Further pages are merged into the first one. */
export interface EventPage {
  page: number;
  pages: number;
  items: EventRecord[];
  zones?: EventZone[];
  meta?: { unread_count?: number; has_explicit_date_filter?: boolean };
}

export interface EventDevice {
  ident?: string;
  name?: string;
  zone_id?: number | null;
}

export interface EventRecord {
  id: number;
  kind: number;
  state?: string | null;
  /** Plain text, or for many kinds a JSON object. */
  description?: string | null;
  value?: unknown;
  created_at: string;
  updated_at?: string | null;
  /** Takes part in reading and not reading. */
  is_readable?: boolean;
  is_read?: boolean;
  user_id?: number | null;
  device?: EventDevice | null;
  device_function?: { code?: string; name?: string; device?: EventDevice | null } | null;

  // client
  delay?: string;
  visibleDate?: string;
  createdTime?: string;
  updatedTime?: string;
  deviceName?: string;
  /** A date stands above the row. */
  dateVisible?: boolean;
  desc?: string;
  icon?: string;
  class?: Record<string, boolean>;
  details?: boolean;
  analyticsSeverity?: EventSeverity;
  /** Of plates and faces: true is forbidden, false is permitted. */
  forbidden?: boolean;

  // client: pictures and clips
  images?: string[];
  /** The plate, and the car that carries it. */
  text?: string;
  mark?: string;
  model?: string;
  color?: string;
  /** The clip's folder, the root of that folder, and the clip's id. */
  video?: string;
  parent?: string;
  ident?: string | number;
  /** The thumbnail, as a data address. */
  snapshot?: string;
}

/** What the events of newer hubs say about themselves, in "description" or "value". All of it may be missing. */
export interface StructuredEventPayload {
  schema?: string;
  action?: string;
  source?: string;
  characteristic?: string;
  severity?: string;
  devices?: unknown;
  actions?: EventAction[];
  [field: string]: unknown;
}

export type EventSeverity = 'critical' | 'warning' | 'success' | 'info' | '';

/** Whoever shows events: the journal, and the clips beside the one that plays. */
export interface EventHolder {
  events: EventPage | null;
}
