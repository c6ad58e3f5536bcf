/*
 * Takes the messages of a plugin's document, drops what has the wrong form, and runs the rest
 * against the page. `accept` judges a message and `handle` acts on it, so a message must pass
 * through the first before the second. Requests are looked up by their type in `handlers`, which
 * check the arguments and hand the work to the page's memory, cameras, screen or plugin requests.
 * Results and failures go back through one reply that carries the request's id, unless the page
 * has moved on meanwhile. The only state kept here is the mark that zones are loading, which
 * `restart` clears.
 */
import { isRecord } from '../core/records/intake';
import type { BridgeResponse } from './backend-bridge';
import { failureText } from './device-answer';
import {
  checkCameraViewKey,
  isId,
  parseCameraView,
  parseFloorSelection,
  zonesToPluginFloors,
  zonesToPluginRooms,
  type PluginViewState,
} from './page-checks';
import { CONTEXT_CHANGED, type CameraPage, type PageCameras } from './page-cameras';
import type { PageFullScreen } from './page-full-screen';
import type { PageMemory } from './page-memory';

export const PLUGIN_UI_CHANNEL = 'vesk-plugin-ui';
/**
 * Inclusive: an id of 100 characters is accepted, one of 101 makes `accept` return null.
 */
const MAX_REQUEST_ID = 100;

type Fields = Record<string, unknown>;

/** The page as its document's requests see it. */
export interface PluginPage extends CameraPage {
  readonly session: string;
  readonly ready: boolean;
  readonly hasConfiguration: boolean;
  readonly canOpenSettings: boolean;
  readonly memory: PageMemory;
  readonly cameras: PageCameras;
  readonly screen: PageFullScreen;
  readonly legacyBackendFeatures: Set<string>;
  start(): void;
  send(message: Fields): void;
  getZones(): Promise<unknown>;
  openDeviceSettings(id: number): void;
  saveConfiguration(text: unknown): Promise<void>;
}

/**
 * `run` may answer at once or later, and may throw in either case; `handle` awaits it within its
 * try, so both kinds of failure become a reply.
 */
interface RequestHandler {
  /** What a failure without a text of its own is called. */
  failure: string;
  /** The answer is dropped when this has changed meanwhile. */
  isFor?: 'document' | 'hub' | 'plan';
  /** The fields of the answer; null for none at all. */
  run(message: Fields): Promise<Fields | null> | Fields;
}

/**
 * What a plugin's document may ask for, by the names that plugin authors write. Whatever is not from the document on
 * show gets no answer; whatever is gets one, with the reason where something failed.
 */
export class FrameProtocol {
  private loadingZones = false;

  constructor(private readonly page: PluginPage) {}

  /** A new document may ask for everything again. */
  restart(): void {
    this.loadingZones = false;
  }

  /** What the document on show says, when it has the right form. */
  accept(data: unknown): Fields | null {
    const { page } = this;
    if (!isRecord(data) || data['channel'] !== PLUGIN_UI_CHANNEL || data['apiVersion'] !== 1) return null;
    const { type, session, requestId } = data;
    // Let through ahead of the checks on session and id, because `handle` answers it by starting
    // the page and sends no reply.
    if (type === 'ready') return data;
    const isRequest = typeof requestId === 'string' && requestId.length <= MAX_REQUEST_ID;
    // Only own keys count. With a plain lookup a type such as "constructor" would find something
    // inherited from Object and pass for a handler.
    const isKnown = typeof type === 'string' && Object.hasOwn(this.handlers, type);
    return page.ready && session === page.session && isRequest && isKnown ? data : null;
  }

  async handle(message: Fields): Promise<void> {
    const { page } = this;
    if (message['type'] === 'ready') {
      page.start();
      return;
    }
    const { requestId } = message;
    // Needs a message that `accept` let through: an unknown type would fail in this destructuring,
    // outside the try, and so without a reply.
    const { run, failure, isFor = 'hub' } = this.handlers[String(message['type'])];
    // Taken before the work starts, so that a change during the wait is noticed. "document" gives
    // (false, false), "hub" (true, false) and "plan" (true, true).
    const isWanted = page.watch(isFor !== 'document', isFor === 'plan');
    const reply = (fields: Fields) => {
      // The fields are spread first, so a plugin's result with a `type` or `requestId` of its own
      // cannot replace those that match the reply to its request.
      if (isWanted()) page.send({ ...fields, type: 'reply', requestId });
    };
    try {
      const fields = await run(message);
      // Null means silence, while an empty record still sends a reply that tells the document the
      // work is done.
      if (fields) reply(fields);
    } catch (error) {
      reply({ error: failureText(error, failure) });
    }
  }

  /**
   * The keys are the request names that `accept` compares with. The initialiser can already call
   * `this.legacy`, since methods live on the prototype.
   */
  private readonly handlers: Record<string, RequestHandler> = {
    openDeviceSettings: {
      failure: 'Не удалось открыть настройки устройства',
      run: ({ deviceId }) => {
        if (!this.page.canOpenSettings) throw new Error('Нет доступа к настройкам устройств');
        if (!isId(deviceId)) throw new Error('Некорректный идентификатор устройства');
        this.page.openDeviceSettings(deviceId);
        return {};
      },
    },
    saveViewState: {
      failure: 'Не удалось сохранить настройки обзора',
      run: async (message) => {
        const patch: Partial<PluginViewState> = {};
        // Presence is what counts, not the value: a field sent as undefined is still checked by
        // its parser, and a field left out stays out of the patch.
        const [hasSelection, hasLock] = ['selection', 'cameraLocked'].map((name) =>
          Object.hasOwn(message, name),
        );
        if (!hasSelection && !hasLock) throw new Error('Нет настроек обзора для сохранения');
        if (hasSelection) patch.selection = parseFloorSelection(message['selection']);
        if (hasLock) {
          patch.cameraLocked = flag(message['cameraLocked'], 'Некорректная блокировка обзора');
        }
        // Comes after both checks, so a bad lock value leaves the open camera alone. Changing only
        // the lock does not close it either.
        if (hasSelection) this.page.cameras.closeCamera();
        await this.page.memory.saveViewState(patch);
        return {};
      },
    },
    saveCameraView: {
      failure: 'Не удалось сохранить положение камеры',
      run: async ({ viewKey, view }) => {
        // Both arguments are checked before the call, so a bad key or view throws and nothing is
        // saved.
        await this.page.memory.saveCameraView(checkCameraViewKey(viewKey), parseCameraView(view));
        return {};
      },
    },
    openCamera: {
      failure: 'Не удалось открыть камеру',
      run: async ({ floorId, id }) => {
        await this.page.cameras.openCameraFromPlan(floorId, id);
        return {};
      },
    },
    setFullscreen: {
      failure: 'Не удалось изменить режим экрана',
      run: async ({ enabled }) => {
        const on = flag(enabled, 'Некорректный режим полного экрана');
        // A page that covers all else by itself could pretend to be the client. Older browsers do not tell of touches.
        const isTouched = navigator.userActivation?.isActive ?? true;
        // Only switching on needs a touch; leaving full screen works without one.
        if (on && !isTouched) throw new Error('Полный экран включается только касанием');
        await this.page.screen.changeFullscreen(on);
        // Read again after the wait, so the answer tells the mode the screen is really in and not
        // the one asked for.
        return { fullscreen: this.page.screen.fullscreen };
      },
    },
    getZones: {
      failure: 'Не удалось загрузить зоны',
      run: () => this.getZones(),
    },
    pluginRequest: {
      failure: 'Не удалось выполнить запрос плагина',
      isFor: 'plan',
      run: async ({ feature, operation, args }) => {
        if (!this.page.hasConfiguration) throw new Error('Не получена конфигурация интерфейса плагина');
        // A missing response becomes an empty record here, so the document still gets its reply.
        return toFields(await this.page.requestPlugin(feature, operation, args));
      },
    },
    getHeating: this.legacy('heating', 'snapshot'),
    getLights: this.legacy('lights', 'snapshot'),
    setLights: this.legacy('lights', 'action'),
    saveConfiguration: {
      failure: 'Не удалось сохранить план. Проверьте права и соединение.',
      isFor: 'document',
      run: async ({ configuration }) => {
        await this.page.saveConfiguration(configuration);
        return { error: undefined };
      },
    },
  };

  /** How plans asked before there were features: the answer is the snapshot itself, and so is all news of it. */
  private legacy(feature: string, operation: string): RequestHandler {
    // One builder serves three requests: for "snapshot" the arguments stay empty whatever the
    // document sent, and for "action" just the four named fields are passed on.
    return {
      failure: 'Не удалось получить состояние плагина',
      isFor: 'plan',
      run: async ({ floorId, groupIds, bindingVersion, on }) => {
        const { page } = this;
        page.legacyBackendFeatures.add(feature);
        if (!page.isPlan) throw new Error('Управление доступно только для сохранённого плана');
        const args = operation === 'action' ? { floorId, groupIds, bindingVersion, on } : {};
        const { result } = toFields(await page.requestPlugin(feature, operation, args));
        // Older documents get `result` itself as the reply's fields, so anything but a record
        // cannot be sent and is reported as a changed context.
        if (!isRecord(result)) throw new Error(CONTEXT_CHANGED);
        return result;
      },
    };
  }

  private async getZones(): Promise<Fields | null> {
    // A second request during the first gets no reply of its own; null makes `handle` stay silent.
    if (this.loadingZones) return null;
    this.loadingZones = true;
    const isSame = this.page.watch(false);
    try {
      const list = await this.page.getZones();
      return { zones: zonesToPluginFloors(list), rooms: zonesToPluginRooms(list) };
    } finally {
      // Only the same document may release the mark. If A is loading, `restart` runs and B starts
      // loading, the end of A's request must leave B's mark set.
      if (isSame()) this.loadingZones = false;
    }
  }
}

/**
 * Strict on purpose of the callers' messages: 1 or "true" throws the given text and is not
 * converted.
 */
function flag(value: unknown, failure: string): boolean {
  if (typeof value !== 'boolean') throw new Error(failure);
  return value;
}

const toFields = (response: BridgeResponse | undefined): Fields => ({ ...response });
