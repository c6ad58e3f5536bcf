import { ENVIRONMENT } from '../environment';
import { PlatformName } from '../platform/platform';

/** The access token is not taken: another one is tried, and people hear of it when there is none. */
export const TOKEN_ERRORS = ['TokenExpiredError', 'JsonWebTokenError'];

interface PushIds {
  /** The push user id of OneSignal. */
  device_id: string;
  /** The token of Firebase Cloud Messaging. */
  push_token: string;
  deviceIdOrRandomId: string;
}

/** The phone system whose notices go through Firebase Cloud Messaging; none where OneSignal or nobody brings them. */
export function cloudPushPlatform(platform: PlatformName): 'ios' | 'android' | null {
  if (platform === 'ios' && ENVIRONMENT.useCloudPushIos) return 'ios';
  if (platform === 'android' && ENVIRONMENT.useCloudPushAndroid) return 'android';
  return null;
}

/** What the relay may read of "authenticate": which hub is meant, who asks, and where this device's notices go. */
export const introduction = (
  hub: { serverId: string; serverName: string; serverNotification: boolean },
  storage: PushIds & { settings: { localization: string } },
  { clientVersion, token }: { clientVersion: string; token?: string | null },
  platform: PlatformName,
) => ({
  server_id: hub.serverId,
  ...pushFields(storage, cloudPushPlatform(platform)),
  notification: hub.serverNotification,
  server_name: hub.serverName,
  version: clientVersion,
  token,
  localization: storage.settings.localization,
});

const pushFields = (ids: PushIds, platform: 'ios' | 'android' | null) =>
  platform
    ? {
        device_id: ids.deviceIdOrRandomId,
        device_identifier: ids.push_token,
        previous_device_identifier: ids.device_id,
        installation_id: ids.deviceIdOrRandomId,
        push_provider: 'fcm',
        push_platform: platform,
      }
    : { device_id: ids.device_id, push_provider: 'onesignal' };

/** Who the hub says we are: a whole number above 0, also as text. */
export function userId(value: unknown): number | null {
  const id = typeof value === 'string' ? Number(value) : value;
  return Number.isSafeInteger(id) && (id as number) > 0 ? (id as number) : null;
}
