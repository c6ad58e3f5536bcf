/*
 * Carries a plugin page's requests to devices, and changes of those devices back to the page.
 * `configure` sets whom the bridge works for, and the first `request` loads a mapping from the
 * store or the hub into a `PluginMappingState`, which later ones share. Snapshots come from that
 * state, while actions and queries send commands. After that, hub reports, a timer and actions all
 * lead to `refresh`, which updates the state and tells the page what differs. Work that waits
 * compares the generation, hub and user it began with to the present ones before it answers.
 */
import type { Subscription } from 'rxjs';
import { hubNow } from '../core/link/hub-clock';
import type { SocketService } from '../core/link/socket.service';
import { isRecord } from '../core/records/intake';
import type { StorageService } from '../core/store/storage.service';
import { askDevice, failureText } from './device-answer';
import { isName, isValidPluginMapping, type PluginMappingDocument } from './mapping-document';
import { PluginMappingState, type FeatureArgs, type FeatureSnapshot } from './mapping-state';
import { isId } from './page-checks';
import { WorkChain } from './work-chain';

/** What a mapping belongs to. Its JSON text is its key: the order of the fields counts. */
interface BridgeContext {
  server: string | undefined;
  userId: number | null;
  ident: string;
  deviceId: number;
  configuration: string;
  revision: string;
  /**
   * Raised in place by `start` when the hub's mapping has another revision. The bridge's key must
   * be renewed with it.
   */
  mappingRevision: number;
  language: string;
  version: 1;
}

interface StoredPluginMapping {
  context: BridgeContext;
  mapping: PluginMappingDocument;
  /**
   * By direction slot, the way each curtain last went.
   */
  directions: Record<string, unknown>;
}

/**
 * A query gives the device's payload alone. `accepted` is true only for an action that had at
 * least one command to send.
 */
export type BridgeResponse =
  { result: FeatureSnapshot; accepted: boolean; payload?: unknown } | { payload: unknown; accepted: false };

export type FeatureChange = { feature: string } & ({ result: FeatureSnapshot } | { error: string });

/** How the page's host names the plugin: device, id of the dashboard's device, settings, document, mapping. */
export type PluginAddress = [
  ident: string,
  deviceId: number,
  configuration: string,
  revision: string,
  mappingRevision?: number,
];

type Socket = Pick<
  SocketService,
  'connected' | 'authenticatedUserId' | 'data' | 'deviceCommand' | 'refreshExSub'
>;
type Storage = Pick<StorageService, 'server_id' | 'settings' | 'getObject' | 'setObject'>;

const MAX_ARGS = 8192;
/**
 * Lower limit for the timer, so that data about to expire cannot make it fire in quick succession.
 */
const SHORTEST_WAIT = 50;
/** One device that does not answer must not keep the others waiting: a minute later nobody wants them switched any more. */
const PATIENCE = 3000;
const OPERATIONS = ['snapshot', 'action', 'query'];

/**
 * The road of a plugin's document to the hub's devices: only to those that the plugin's mapping names for the user who
 * is signed in. A change of hub, user or plugin begins anew, and whatever was under way then ends without a word.
 */
export class PluginBackendBridge {
  /**
   * Raised by each reset. Work that remembers an older number knows that it is outdated.
   */
  private generation = 0;
  private context: BridgeContext | null = null;
  private contextKey = '';
  /**
   * Names hub, user, device and ident, but neither revision nor language: a new mapping overwrites
   * the old record, whose directions can still be taken over. For user 1 and device 7 it may read
   * `vesk-1_plugin-web-mapping_1_7_plugin`.
   */
  private storageKey = '';
  /**
   * Belongs to the page's host and outlives a reset.
   */
  private visible = true;
  /** What the document has asked for, and so hears of. */
  private readonly features = new Set<string>();
  /**
   * The JSON text last told for each feature, to leave out repeats.
   */
  private readonly delivered = new Map<string, string>();
  private state?: PluginMappingState;
  /**
   * The start under way, shared by requests that come before it ends.
   */
  private bootstrap?: Promise<PluginMappingState | undefined>;
  private subscription?: Subscription;
  private timer?: ReturnType<typeof setTimeout>;
  /**
   * Kept over a reset, so that writes stay in order and a new start can wait for the old ones.
   */
  private readonly writes = new WorkChain();
  /**
   * Replaced at a reset, so new actions do not queue behind old ones. The old chain runs on by
   * itself.
   */
  private actions = new WorkChain(PATIENCE);
  private savedDirections = '';

  constructor(
    private readonly socket: Socket,
    private readonly storage: Storage,
    private readonly onChange: (change: FeatureChange) => void,
    private readonly onRevision: (revision: number) => void,
  ) {}

  configure(...[ident, deviceId, configuration, revision, mappingRevision = 1]: PluginAddress): void {
    const context: BridgeContext = {
      server: this.storage.server_id,
      userId: this.socket.authenticatedUserId,
      ident,
      deviceId,
      configuration,
      revision,
      mappingRevision,
      language: this.storage.settings.localization || 'ru',
      version: 1,
    };
    const key = JSON.stringify(context);
    // The same address again keeps the state, the features asked for and the queue, and costs no
    // fetch.
    if (key === this.contextKey) return;
    // Has to come before the new values are set, as it empties the same fields.
    this.reset();
    this.context = context;
    this.contextKey = key;
    this.storageKey = [
      `${context.server}_plugin-web-mapping`,
      context.userId,
      deviceId,
      encodeURIComponent(ident),
    ].join('_');
  }

  reset(): void {
    this.generation++;
    clearTimeout(this.timer);
    this.features.clear();
    this.delivered.clear();
    this.subscription?.unsubscribe();
    this.state = undefined;
    this.bootstrap = undefined;
    this.context = null;
    this.contextKey = '';
    this.storageKey = '';
    this.actions = new WorkChain(PATIENCE);
    this.savedDirections = '';
  }

  /**
   * Compares with the live socket and storage, because hub or user can change without a call of
   * `configure`. Without a context nothing is current.
   */
  current(generation: number, context = this.context): boolean {
    return (
      generation === this.generation &&
      context !== null &&
      context.server === this.storage.server_id &&
      context.userId === this.socket.authenticatedUserId
    );
  }

  /**
   * A hidden page still takes in reports but is told nothing. Showing it again delivers the
   * differences at once.
   */
  setVisible(visible: boolean): void {
    this.visible = visible;
    if (visible) this.refresh();
    else clearTimeout(this.timer);
  }

  /** Nothing when hub, user or plugin have changed meanwhile. */
  async request(
    ident: string,
    feature: unknown,
    operation: unknown,
    args: unknown,
  ): Promise<BridgeResponse | undefined> {
    // All that can be judged without a mapping is checked first, so a malformed request causes no
    // traffic.
    const isSound =
      ident === this.context?.ident &&
      isName(feature) &&
      OPERATIONS.includes(operation as string) &&
      isRecord(args) &&
      textLength(args) <= MAX_ARGS;
    if (!isSound) throw new Error('Некорректный запрос дашборда');
    // Taken before the first wait, so that a change during it can be noticed afterwards.
    const { generation, context } = this;
    const isCurrent = () => this.current(generation, context);
    const state = await this.prepare();
    if (!state || !isCurrent()) return undefined;
    if (!state.has(feature)) throw new Error('Неизвестная функция дашборда');
    // Added only once the mapping knows the feature: `push` takes a snapshot of each name in this
    // set.
    this.features.add(feature);

    if (operation === 'query') return this.query(state, feature, args, isCurrent);
    if (operation === 'action') {
      // Whoever leaves the page wants done what he has asked for there; another hub or user does not.
      const isSameHome = () => this.current(this.generation, context);
      return this.actions.add(async () =>
        isSameHome() ? this.act(state, feature, args, isSameHome, isCurrent) : undefined,
      );
    }
    // Brings the state up to date before the snapshot. It may also tell the page the same change
    // through `onChange`.
    this.refresh();
    return { result: state.snapshot(feature, args, this.now), accepted: false };
  }

  /** Takes a newer mapping for what the document uses. */
  async reloadMapping(...address: PluginAddress): Promise<void> {
    // Copied first, since `configure` empties the set. The requests below fill it again.
    const features = [...this.features];
    const before = this.generation;
    this.configure(...address);
    const { generation } = this;
    // No reset means that the address was the same, and what the page has still holds.
    if (generation === before) return;
    try {
      await Promise.all(features.map((feature) => this.request(address[0], feature, 'snapshot', {})));
    } catch (failure) {
      if (!this.current(generation)) return;
      const error = failureText(failure, 'Не удалось обновить сопоставление');
      // The first failure ends the joint wait, so it is told for each feature.
      for (const feature of features) this.onChange({ feature, error });
    }
  }

  /** Devices date their readings by the hub's clock. */
  private get now(): number {
    return hubNow(this.socket.data);
  }

  // ——— the mapping

  private prepare(): Promise<PluginMappingState | undefined> {
    if (this.state) return Promise.resolve(this.state);
    if (this.bootstrap) return this.bootstrap;
    const { context } = this;
    if (!context || !isId(context.userId) || !this.socket.connected) {
      return Promise.reject(new Error('Нет авторизованного подключения к Веск'));
    }
    // A failed one is tried again by the next request.
    const bootstrap = this.start(context).finally(() => {
      // After a reset a newer start may stand here, which an older one that ends late must not
      // remove.
      if (this.bootstrap === bootstrap) this.bootstrap = undefined;
    });
    this.bootstrap = bootstrap;
    return bootstrap;
  }

  private async start(context: BridgeContext): Promise<PluginMappingState | undefined> {
    const { generation, contextKey, storageKey } = this;
    const isCurrent = () => this.current(generation, context);
    // Lets earlier writes finish, or the store might still give the record before the last.
    await this.writes.settled;
    // A store that cannot be read counts as empty, and the mapping is fetched.
    const stored = await this.storage.getObject<StoredPluginMapping>(storageKey).catch(() => undefined);
    if (!isCurrent()) return undefined;

    // The stored mapping serves only if the whole context is the same, language and revision
    // included, and the mapping is valid for this user.
    const isKept =
      JSON.stringify(stored?.context) === contextKey &&
      stored?.mapping?.mappingRevision === context.mappingRevision &&
      isValidPluginMapping(stored.mapping, context.userId);
    const mapping = isKept ? stored.mapping : await this.fetchMapping(context);
    if (!isCurrent()) return undefined;
    if (!isValidPluginMapping(mapping, context.userId) || !isId(mapping.mappingRevision)) {
      throw new Error('Некорректное сопоставление: обновите плагин дашборда');
    }
    // If 1 was asked for and 3 came, context and key both move to 3. The host, told of it, can
    // then configure with 3 without causing a reset.
    if (mapping.mappingRevision !== context.mappingRevision) {
      context.mappingRevision = mapping.mappingRevision;
      this.contextKey = JSON.stringify(context);
      this.onRevision(mapping.mappingRevision);
    }

    const state = new PluginMappingState(mapping);
    // Directions are taken over even if the stored mapping itself was not used, as long as the
    // user is the same.
    if (stored?.context?.userId === context.userId) restoreDirections(state, stored.directions);
    this.state = state;
    this.subscription = this.socket.refreshExSub().subscribe(() => {
      if (isCurrent()) this.refresh();
    });
    // Before the refresh, so that `savedDirections` is set and a second write follows only if a
    // direction changes.
    this.remember();
    this.refresh();
    return state;
  }

  private async fetchMapping({ ident }: BridgeContext): Promise<unknown> {
    const value = { mapping: true, mappingVersion: 1, requestId: requestId() };
    return (await askDevice(this.socket, { ident, command: 'snapshot', value: JSON.stringify(value) }))[
      'result'
    ];
  }

  private remember(): void {
    const { state, storageKey, context } = this;
    if (!state || !storageKey) return;
    const directions = Object.fromEntries(state.directions);
    this.savedDirections = JSON.stringify(directions);
    const record = { context: { ...context }, mapping: state.mapping, directions };
    // Key and record are fixed now, not when the write's turn comes, so a reset in between cannot
    // mix two plugins. A failed write is ignored: the page works on from memory.
    this.writes.add(() => this.storage.setObject(storageKey, record)).catch(() => undefined);
  }

  // ——— what the document hears without asking

  private refresh(): void {
    const { state } = this;
    if (!state || !this.current(this.generation)) return;
    // Each refresh plans its own successor, so the earlier timer has to go.
    clearTimeout(this.timer);
    state.update(this.socket.data.device ?? [], this.now);
    if (this.visible) this.push(state);
    // Curtains move also while nobody looks, and some tell only then which way.
    else if (this.features.has('curtains')) state.snapshot('curtains', {}, this.now);
    // Writes only when a direction differs from what was last saved, not at each report.
    if (
      state.directions.size &&
      JSON.stringify(Object.fromEntries(state.directions)) !== this.savedDirections
    ) {
      this.remember();
    }
    if (this.visible && state.expiresAt < Infinity) {
      // Data that expires in 10 ms is looked at after 50, data that expires in 2000 after 2000. A
      // hidden page gets no timer.
      const wait = Math.max(SHORTEST_WAIT, state.expiresAt - this.now);
      this.timer = setTimeout(() => this.refresh(), wait);
    }
  }

  private push(state: PluginMappingState): void {
    for (const feature of this.features) {
      const result = state.snapshot(feature, {}, this.now);
      // Can only turn a connected feature into an unconnected one: a device counts as reachable
      // only while the hub is.
      if (state.mapping.kind === 'plugin') result['connected'] &&= this.socket.connected;
      const text = JSON.stringify(result);
      if (text === this.delivered.get(feature)) continue;
      // Noted before the call, so a refresh that the listener itself sets off does not tell the
      // same again.
      this.delivered.set(feature, text);
      this.onChange({ feature, result });
    }
  }

  // ——— what the document asks for

  private async query(
    state: PluginMappingState,
    feature: string,
    args: FeatureArgs,
    isCurrent: () => boolean,
  ): Promise<BridgeResponse | undefined> {
    const { mapping } = state;
    const { query } = args;
    const spec = mapping.kind === 'plugin' ? mapping.features[feature] : null;
    // Only mappings of the kind `plugin` can list queries, and the name must be in the feature's
    // own list.
    if (!spec || typeof query !== 'string' || !spec.queries?.includes(query)) {
      throw new Error('Запрос отсутствует в сопоставлении');
    }
    const { ident, command } = state.channel(spec.state);
    // A query may go only to the plugin's own device and only as a snapshot, whatever channel the
    // mapping names.
    if (ident !== this.context?.ident || command !== 'snapshot') throw new Error('Некорректный канал чтения');
    const value = JSON.stringify({ query, args, requestId: requestId() });
    const reply = await askDevice(this.socket, { ident, command, value });
    return isCurrent() ? { payload: reply['result'], accepted: false } : undefined;
  }

  private async act(
    state: PluginMappingState,
    feature: string,
    args: FeatureArgs,
    isSameHome: () => boolean,
    isCurrent: () => boolean,
  ): Promise<BridgeResponse | undefined> {
    // The commands are worked out from the latest statuses, as the action may have waited in the
    // queue.
    state.update(this.socket.data.device ?? [], this.now);
    const commands = state.commands(feature, args);
    const isLight = feature === 'lights';
    let payload: { payload?: unknown } = {};
    for (const command of commands) {
      // Asked before each command: hub, user or connection can change while the previous one is
      // answered.
      if (!isSameHome() || !this.socket.connected) throw new Error('Подключение к Веск изменилось');
      if (isLight) {
        // Marks the lamp as pending, and the refresh shows that before the device has answered.
        state.confirm(command, true, this.now);
        this.refresh();
      }
      const { ident, command: name, value } = command;
      try {
        const reply = await askDevice(this.socket, { ident, command: name, value });
        // With several commands, the last reply that has a result gives the payload.
        if (state.mapping.kind === 'plugin' && 'result' in reply) payload = { payload: reply['result'] };
      } catch (failure) {
        // Takes the pending mark back. Throwing on then leaves the remaining commands unsent.
        if (isLight) state.confirm(command, false);
        if (isCurrent()) this.refresh();
        throw failure;
      }
    }
    // The commands have been carried out, but the page that asked is gone.
    if (!isCurrent()) return undefined;
    this.refresh();
    return { result: state.snapshot(feature, args, this.now), accepted: commands.length > 0, ...payload };
  }
}

const requestId = (): string => Date.now().toString(36) + Math.random().toString(36).slice(2);

/** What has no JSON text is too long for every limit. */
function textLength(value: unknown): number {
  try {
    return JSON.stringify(value).length;
  } catch {
    return Infinity;
  }
}

/**
 * Takes over only slots that the present mapping still uses for a curtain, and only the record's
 * own fields. Mappings of the kind `plugin` have no curtains of this form.
 */
function restoreDirections(state: PluginMappingState, stored: unknown): void {
  const { mapping } = state;
  if (mapping.kind === 'plugin' || !isRecord(stored)) return;
  for (const { bound } of mapping.features.curtains) {
    const slot = bound?.directionSlot;
    if (slot && Object.hasOwn(stored, slot)) state.directions.set(slot, stored[slot]);
  }
}
