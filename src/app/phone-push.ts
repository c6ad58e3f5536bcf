/*
 * Signs a phone up for push messages, through Firebase or through a OneSignal plugin, and keeps
 * what identifies the phone. The Firebase way stores a push token, the OneSignal way a device id.
 * Both Firebase and the newer plugin then let the socket authenticate. Listeners are set before
 * permission is asked for, so that what the answer sets off is heard.
 */
import { cssVar } from '../core/helpers/css-vars';
import { jsonStringify } from '../core/helpers/json';
import type { SocketService } from '../core/link/socket.service';
import type { ErrorService } from '../core/log/error.service';
import type { Platform } from '../core/platform/platform';
import {
  FirebaseMessaging,
  phonePlugins,
  type NewerOneSignal,
  type NotificationChannel,
  type OlderOneSignal,
} from '../core/platform/push-messaging';
import type { StorageService } from '../core/store/storage.service';

declare const VESK_ONESIGNAL_APP_ID: string;
/**
 * Reading a name that the build has not put in would throw a ReferenceError; typeof does not.
 */
const ONESIGNAL_APP_ID = typeof VESK_ONESIGNAL_APP_ID !== 'undefined' ? VESK_ONESIGNAL_APP_ID : '';

/** Android's importance of a channel, and its visibility on the lock screen. */
const HIGH = 4;
const MAX = 5;
const PUBLIC = 1;
/** OneSignal's own log. */
const MOST_VERBOSE = 6;

/** Push messages of a phone: asks for them, and tells the hub where they come to. */
export class PhonePush {
  /** Replaced in tests. */
  messaging = FirebaseMessaging;

  constructor(
    private readonly platform: Platform,
    private readonly errors: ErrorService,
    private readonly storage: StorageService,
    private readonly socket: SocketService,
  ) {}

  /**
   * Firebase goes first: with isByCloud set, a OneSignal plugin is left alone. With neither,
   * nothing happens. Nobody waits for the Firebase way, which catches its own errors.
   */
  start(isByCloud: boolean): void {
    const plugin = phonePlugins()?.OneSignal;
    if (isByCloud) void this.initCloudPushFcm();
    else if (plugin) this.initOneSignal(plugin);
  }

  /**
   * Each step waits for the one before, and a failure skips the rest and is logged. Only the
   * channels may fail without stopping the sign-up, as their method catches its own errors.
   */
  async initCloudPushFcm(): Promise<void> {
    const { messaging, errors } = this;
    try {
      for (const event of ['notificationReceived', 'notificationActionPerformed'] as const)
        await messaging.addListener(event, (notice) => errors.log(`FirebaseMessaging.${event}`, notice));
      // The same token may come here and from getToken; each time it is stored and the socket
      // authenticates.
      await messaging.addListener('tokenReceived', ({ token }) => {
        errors.log('FirebaseMessaging.tokenReceived');
        this.takePushToken(token);
      });
      await this.createAndroidNotificationChannels();
      const { receive } = await messaging.requestPermissions();
      errors.log(`FirebaseMessaging permission: ${receive}`);
      // Without permission no token is asked for, but one that tokenReceived brings is still
      // taken.
      if (receive !== 'granted') return;
      const { token } = await messaging.getToken();
      if (token) errors.log('FirebaseMessaging.getToken');
      this.takePushToken(token);
    } catch (error) {
      errors.log('FirebaseMessaging.error', error);
    }
  }

  /** The hub hears of it at once, or with the next connection. */
  private takePushToken(token?: string): void {
    // A missing or empty token must not replace the stored one.
    if (!token) return;
    void this.storage.setPushToken(token);
    this.socket.authenticate();
  }

  /**
   * Other platforms return at once. The channels are created one after the other, so if the first
   * fails, the second is not tried.
   */
  async createAndroidNotificationChannels(): Promise<void> {
    if (this.platform.name !== 'android') return;
    const common = { visibility: PUBLIC, vibration: true };
    const channels: NotificationChannel[] = [
      { id: 'vesk_default', name: 'VESK', importance: HIGH, ...common },
      {
        id: 'vesk_critical',
        name: 'VESK Critical',
        importance: MAX,
        ...common,
        lights: true,
        lightColor: cssVar('--notification-critical-color'),
      },
    ];
    try {
      for (const channel of channels) await this.messaging.createChannel(channel);
    } catch (error) {
      this.errors.log('FirebaseMessaging.createChannel.error', error);
    }
  }

  private initOneSignal(plugin: OlderOneSignal | NewerOneSignal): void {
    // Only the older plugin has startInit, so its presence tells the two apart.
    if (plugin.startInit) this.initOlderOneSignal(plugin);
    else this.initNewerOneSignal(plugin);
  }

  private initOlderOneSignal(plugin: OlderOneSignal): void {
    const note = (name: string) => (event: unknown) => this.errors.log(name, event);
    plugin
      .startInit(ONESIGNAL_APP_ID)
      .handleNotificationOpened(note('notificationOpenedCallback'))
      .handleNotificationReceived(note('notificationReceivedCallback'))
      .endInit();
    plugin.getIds(({ userId }) => {
      this.errors.log('OneSignal user id', userId);
      void this.storage.setDeviceId(userId);
    });
  }

  private initNewerOneSignal(plugin: NewerOneSignal): void {
    const { errors } = this;
    const failed = (error: unknown) => errors.log('OneSignal.error', error);
    // Runs after each change of the user and after the permission question. Without an id nothing
    // is stored, and a later change tries again. Both callers catch its errors.
    const readId = async () => {
      const id = await plugin.User.pushSubscription.getIdAsync();
      if (!id) return;
      errors.log('getIdAsync:', id);
      void this.storage.setDeviceId(id);
      this.socket.authenticate();
    };
    plugin.Debug.setLogLevel(MOST_VERBOSE);
    plugin.initialize(ONESIGNAL_APP_ID);
    plugin.Notifications.addEventListener('foregroundWillDisplay', (event) => {
      errors.log('OneSignal: foregroundWillDisplay');
      // Holds back the plugin's own handling; the next line then shows the message explicitly
      // while the application is open.
      event.preventDefault();
      event.getNotification().display();
    });
    plugin.User.addEventListener('change', (change) => {
      errors.log(`OneSignal: user changed: ${jsonStringify(change)}`);
      readId().catch(failed);
    });
    plugin.Notifications.requestPermission(true)
      .then((accepted) => {
        errors.log(`User accepted notifications: ${accepted}`);
        // The id is read whatever the user answered. Returning the promise lets the catch below
        // log its failure too.
        return readId();
      })
      .catch(failed);
  }
}
