import { ENVIRONMENT } from '../environment';
import { PlatformName } from '../platform/platform';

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

/** Where the hub, or the relay in front of it, sends this device's notices. */
export const pushFields = (ids: PushIds, platform: 'ios' | 'android' | null) =>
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
