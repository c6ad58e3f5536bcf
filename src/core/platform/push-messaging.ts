import type { PluginListenerHandle } from '@capacitor/core';
import { nativePlugin } from './native-plugin';

export interface NotificationChannel {
  id: string;
  name: string;
  /** 1 (least) to 5 (most). */
  importance: number;
  /** On the lock screen: -1 secret, 0 private, 1 public. */
  visibility: number;
  vibration: boolean;
  lights?: boolean;
  lightColor?: string;
}

export interface FirebaseMessagingPlugin {
  requestPermissions(): Promise<{ receive: string }>;
  getToken(): Promise<{ token?: string }>;
  createChannel(channel: NotificationChannel): Promise<void>;
  addListener(
    event: 'notificationReceived' | 'notificationActionPerformed',
    listener: (event: unknown) => void,
  ): Promise<PluginListenerHandle>;
  addListener(
    event: 'tokenReceived',
    listener: (event: { token?: string }) => void,
  ): Promise<PluginListenerHandle>;
}

/** Push notices through Firebase Cloud Messaging. Phones only. */
export const FirebaseMessaging = nativePlugin<FirebaseMessagingPlugin>('FirebaseMessaging');

/** Push notices through OneSignal, as its plugin offered them up to its second generation. */
export interface OlderOneSignal {
  startInit(appId: string): OlderOneSignal;
  handleNotificationOpened(handler: (event: unknown) => void): OlderOneSignal;
  handleNotificationReceived(handler: (event: unknown) => void): OlderOneSignal;
  endInit(): void;
  getIds(done: (ids: { userId: string }) => void): void;
}

/** The same since its fifth generation. */
export interface NewerOneSignal {
  startInit?: undefined;
  initialize(appId: string): void;
  Debug: { setLogLevel(level: number): void };
  Notifications: {
    addEventListener(
      event: 'foregroundWillDisplay',
      listener: (event: { preventDefault(): void; getNotification(): { display(): void } }) => void,
    ): void;
    requestPermission(fallbackToSettings: boolean): Promise<boolean>;
  };
  User: {
    pushSubscription: { getIdAsync(): Promise<string | null> };
    addEventListener(event: 'change', listener: (change: unknown) => void): void;
  };
}

export interface PhonePlugins {
  OneSignal?: OlderOneSignal | NewerOneSignal;
}

/** The collection in which the phones' older plugins put themselves on the page; nothing elsewhere. */
export function phonePlugins(): PhonePlugins | undefined {
  return (window as { plugins?: PhonePlugins }).plugins;
}
