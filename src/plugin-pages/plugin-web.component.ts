import {
  Component,
  ElementRef,
  inject,
  Input,
  NgZone,
  ViewChild,
  type OnChanges,
  type OnDestroy,
  type OnInit,
  type SimpleChanges,
} from '@angular/core';
import { fromEvent } from 'rxjs';
import { SocketService } from '../core/link/socket.service';
import { Platform } from '../core/platform/platform';
import { isRecord } from '../core/records/intake';
import { StorageService } from '../core/store/storage.service';
import { CameraPopupService } from '../core/ui/camera-popup.service';
import { UiService } from '../core/ui/ui.service';
import { injectDashboardElements } from '../plugin-elements/dashboard/dashboard-runtime';
import { injectSummaryRuntime } from '../plugin-elements/summary/summary-runtime';
import { Lifetime } from '../ui-kit/base/lifetime';
import { ButtonComponent } from '../ui-kit/button/button.component';
import { LayerDirective } from '../ui-kit/layer/layer.directive';
import {
  PluginBackendBridge,
  type BridgeResponse,
  type FeatureChange,
  type PluginAddress,
} from './backend-bridge';
import { askDevice, failureText } from './device-answer';
import { FrameProtocol, PLUGIN_UI_CHANNEL, type PluginPage } from './frame-protocol';
import { isRevision } from './mapping-document';
import { CONTEXT_CHANGED, PageCameras } from './page-cameras';
import { checkPluginConfiguration, isId } from './page-checks';
import { PageFullScreen } from './page-full-screen';
import { PageMemory } from './page-memory';
import { pageText } from './page-texts';
import { SealedFrame } from './sealed-frame';
import { PLUGIN_UI_RESOURCE, UiCacheService } from './ui-cache.service';

/** Part of the protocol: plugin authors count on the names and on their order. */
const CAPABILITIES = [
  'zones',
  'fullscreen',
  'camera-view',
  'camera-popup',
  'lights',
  'view-state',
  'heating',
  'plugin-backend',
  'plugin-query',
  'device-settings',
];

/** A document that holds up the client does it by then. */
const SETTLED = 5000;

const NOT_LOADED = 'Не удалось загрузить интерфейс плагина';

/**
 * A page that a plugin brings, in a sealed frame: loads its document and speaks for the home to it. No control of the
 * kit: it has no value, and must know which of its inputs have changed together.
 */
@Component({
  selector: 'app-plugin-web',
  imports: [ButtonComponent, LayerDirective],
  templateUrl: './plugin-web.component.html',
  styleUrl: './plugin-web.component.css',
})
export class PluginWebComponent implements OnInit, OnChanges, OnDestroy, PluginPage {
  private readonly ui = inject(UiService);
  private readonly socket = inject(SocketService);
  private readonly storage = inject(StorageService);
  private readonly uiCache = inject(UiCacheService);
  private readonly popup = inject(CameraPopupService);
  private readonly zone = inject(NgZone);
  protected readonly platform = inject(Platform);

  /** The plugin's device; the id is that of the device which declares the dashboard. */
  @Input() ident = '';
  @Input() deviceId?: number;
  @Input() resource = '';
  @Input() revision = '';
  /** How new the plugin's mapping is, as far as the dashboard knows. */
  @Input() bindingsRevision?: number;
  /** The plugin's own settings, as JSON text; "floorplan" makes a plan of them. */
  @Input() configuration = '';
  @Input() configurationParam = '';
  @Input() configurationError = '';

  @ViewChild('surface', { static: true }) private surface!: ElementRef<HTMLDialogElement>;

  /** Names the document on show: a message without it is from another one. */
  session = '';
  /** The document has said that it listens. */
  ready = false;
  readonly memory = new PageMemory(this.storage);
  readonly screen = new PageFullScreen(
    () => this.surface.nativeElement,
    this.ui,
    this.memory,
    (message) => this.send(message),
  );
  readonly cameras = new PageCameras(this, this.popup);
  /** What the document has asked for in the old way, and so hears of in the old way too. */
  readonly legacyBackendFeatures = new Set<string>();

  protected loading = false;
  protected waitingForConnection = false;
  protected error = '';

  private readonly protocol = new FrameProtocol(this);
  private readonly backendBridge = new PluginBackendBridge(
    this.socket,
    this.storage,
    (change) => this.onFeatureChange(change),
    (revision) => (this.mappingRevision = revision),
  );
  private readonly lifetime = new Lifetime();
  private frame?: SealedFrame;
  /** Goes up with every document: whoever still waits for the last one drops what comes. */
  private epoch = 0;
  /** What is loading or on show, and for whom. */
  private shownKey = '';
  private mappingRevision = 1;
  private visible = true;
  private saving = false;

  ngOnInit(): void {
    this.lifetime.listen(this.socket.authSub(), () => void this.load());
    this.lifetime.listen(
      this.socket.dashboardCameraSub(),
      (notice) => void this.cameras.handleDashboardCameraAction(notice),
    );
    // The document wears the client's colours, by day and by night.
    this.lifetime.listen(this.ui.themeSub(), () => this.ready && this.initialize());
    // Other windows send messages too: the screen follows only what comes from the document.
    this.zone.runOutsideAngular(() => {
      this.lifetime.listen(fromEvent<MessageEvent>(window, 'message'), (event) => this.onMessage(event));
      this.lifetime.listen(fromEvent(document, 'visibilitychange'), () => this.onDocumentVisibilityChange());
    });
  }

  ngOnChanges(changes: SimpleChanges): void {
    const { configuration, bindingsRevision } = changes;
    if (['ident', 'deviceId', 'resource', 'revision'].some((name) => name in changes)) {
      // The screen around has been drawn in this pass: full screen ends in the next one.
      queueMicrotask(() => void this.load());
      return;
    }
    const isNewer =
      !!bindingsRevision && isId(this.bindingsRevision) && this.bindingsRevision !== this.mappingRevision;
    // While a document loads, it takes the newest one at its end.
    if (isNewer && !this.loading) this.mappingRevision = Number(this.bindingsRevision);
    if (!this.ready) return;
    if (configuration) {
      this.cameras.closeCamera();
      this.backendBridge.reset();
    } else if (isNewer) {
      void this.backendBridge.reloadMapping(...this.address);
      return;
    }
    this.initialize();
  }

  ngOnDestroy(): void {
    this.lifetime.end();
    // The shell has been drawn in this pass: it gets its header back in the next one.
    queueMicrotask(() => this.close());
  }

  // ——— the document

  async load(): Promise<void> {
    if (!this.platform.sealsFrames) return;
    const { socket, ident, deviceId, resource, revision, bindingsRevision } = this;
    const hubId = this.storage.server_id;
    const key = JSON.stringify([hubId, socket.authenticatedUserId, ident, deviceId, resource, revision]);
    if (socket.connected && key === this.shownKey) {
      // Only the line has changed: what somebody types there stays, and what it has asked for in vain it asks again.
      // The screen around is drawn first: it is still grey, since there was no connection.
      this.lifetime.after(0, () => this.ready && this.initialize());
      return;
    }
    this.close();
    this.waitingForConnection = !socket.connected;
    if (this.waitingForConnection) return;

    this.session = crypto.getRandomValues(new Uint32Array(4)).join('-');
    if (!ident || !isId(deviceId) || resource !== PLUGIN_UI_RESOURCE || !isRevision(revision)) {
      this.error = 'Некорректное описание интерфейса плагина';
      return;
    }
    this.loading = true;
    this.shownKey = key;
    const isSame = this.watch();
    const isSameDocument = this.watch(false);
    let fetchedRevision: unknown;
    try {
      const stored = this.memory.read(deviceId, ident);
      const html = await this.uiCache.load(hubId, resource, revision, async () => {
        if (hubId !== this.storage.server_id || !socket.connected) throw new Error(CONTEXT_CHANGED);
        const value = JSON.stringify({ resource: true });
        const reply = await askDevice(socket, { ident, command: 'snapshot', value });
        fetchedRevision = reply['mappingRevision'];
        return reply['pluginUi'];
      });
      const memory = await stored;
      if (!isSame()) return;
      const isChanged = this.bindingsRevision !== bindingsRevision && isId(this.bindingsRevision);
      const revisions = [isChanged && this.bindingsRevision, fetchedRevision, bindingsRevision];
      this.mappingRevision = revisions.find(isId) ?? 1;
      this.memory.open(memory);
      this.memory.noteOpening(deviceId);
      this.show(injectDashboardElements(injectSummaryRuntime(html)));
    } catch (failure) {
      if (isSame()) this.error = failureText(failure, NOT_LOADED);
    } finally {
      if (isSameDocument()) {
        this.loading = false;
        if (!this.frame) this.shownKey = '';
      }
    }
  }

  protected say(text: string): string {
    return pageText(text, this.storage.settings.localization);
  }

  private show(html: string): void {
    const { nativeElement } = this.surface;
    this.frame = new SealedFrame(nativeElement, html, this.say('Интерфейс плагина'), (visible) => {
      this.visible = visible;
      if (!visible) this.cameras.closeCamera();
      this.backendBridge.setVisible(this.isSeen);
      this.send({ type: 'visibility', visible });
    });
    this.frame.onLoad = () => this.lifetime.after(SETTLED, () => this.memory.forgetOpening());
  }

  /** Ends what belongs to the document on show. */
  private close(): void {
    this.cameras.closeCamera();
    this.backendBridge.reset();
    this.legacyBackendFeatures.clear();
    this.screen.setFullscreen(false);
    this.epoch++;
    this.ready = false;
    this.memory.close();
    this.protocol.restart();
    this.frame?.remove();
    this.frame = undefined;
    this.error = '';
    this.loading = false;
    this.shownKey = '';
  }

  // ——— messages

  onMessage(event: MessageEvent): void {
    if (!this.frame?.hasSent(event)) return;
    const message = this.protocol.accept(event.data);
    if (message) this.zone.run(() => void this.protocol.handle(message));
    else if (event.data === 'escape' && this.screen.fullscreen) this.zone.run(() => this.exitFullscreen());
  }

  send(message: Record<string, unknown>): void {
    const { session } = this;
    this.frame?.send({ ...message, channel: PLUGIN_UI_CHANNEL, apiVersion: 1, session });
  }

  /** The document listens: it learns where it is, and is shown as it was left. */
  start(): void {
    const isRestored = !this.ready && this.memory.viewState.fullscreen;
    this.ready = true;
    let error = '';
    try {
      if (isRestored) this.screen.setFullscreen(true);
    } catch {
      error = 'Не удалось восстановить полноэкранный режим';
    }
    this.initialize();
    if (error) this.send({ type: 'viewStateError', error });
  }

  initialize(): void {
    this.backendBridge.setVisible(this.isSeen);
    const style = getComputedStyle(this.surface.nativeElement);
    const colours = [...style].filter((name) => name.startsWith('--'));
    this.send({
      type: 'init',
      configuration: this.configuration || '',
      configurationError: this.configurationError || '',
      editable: this.mayEditDevices,
      capabilities: CAPABILITIES,
      fullscreen: this.screen.fullscreen,
      cameraViews: this.memory.cameraViews,
      viewState: this.memory.viewState,
      language: this.storage.settings.localization || 'ru',
      theme: Object.fromEntries(colours.map((name) => [name, style.getPropertyValue(name)])),
    });
    this.send({ type: 'visibility', visible: this.visible });
  }

  private onFeatureChange(change: FeatureChange): void {
    if (!this.ready) return;
    this.send({ type: 'pluginState', ...change });
    const { feature } = change;
    if (!this.legacyBackendFeatures.has(feature)) return;
    if ('error' in change) this.send({ type: 'viewStateError', error: change.error });
    else this.send({ ...change.result, type: feature === 'lights' ? 'lightState' : 'heatingState' });
  }

  // ——— what the document may ask for

  get hasConfiguration(): boolean {
    return !!this.configuration;
  }

  get isPlan(): boolean {
    return this.configurationParam === 'floorplan' && this.hasConfiguration;
  }

  get mayViewVideo(): boolean {
    return this.ui.checkUserRoleFunction('view_video');
  }

  get canOpenSettings(): boolean {
    return this.mayEditDevices && !!this.settingsEntry;
  }

  watch(hub = true, plan = false): () => boolean {
    const { epoch, configuration } = this;
    const hubId = this.storage.server_id;
    return () =>
      epoch === this.epoch &&
      (!hub || hubId === this.storage.server_id) &&
      (!plan || configuration === this.configuration);
  }

  hears(pluginIdent: string): boolean {
    const isOpen = this.ready && this.isSeen && this.ui.view?.view === 'dashboard';
    return isOpen && this.configurationParam === 'floorplan' && this.ident === pluginIdent;
  }

  getZones(): Promise<unknown> {
    return this.socket.getZones();
  }

  async requestPlugin(
    feature: unknown,
    operation: unknown,
    args: unknown,
  ): Promise<BridgeResponse | undefined> {
    this.backendBridge.configure(...this.address);
    return this.backendBridge.request(this.ident, feature, operation, args);
  }

  async saveConfiguration(text: unknown): Promise<void> {
    if (this.saving || !this.mayEditDevices || this.configurationParam !== 'floorplan') {
      throw new Error('Сохранение недоступно');
    }
    this.saving = true;
    const isSame = this.watch(false);
    try {
      const configuration = checkPluginConfiguration(text);
      const action = { operation: 'configure', configuration, requestId: `${this.session}:configure` };
      const command = { ident: this.ident, command: 'dashboard_action', value: JSON.stringify(action) };
      const reply = await this.socket.deviceCommand(command, { repeatable: true });
      const result = isRecord(reply) && isRecord(reply['result']) ? reply['result'] : {};
      if (result['saved'] !== true) {
        throw new Error('Плагин не подтвердил сохранение плана. Обновите плагин.');
      }
      if (!isSame()) return;
      this.configuration = configuration;
      this.backendBridge.reset();
    } finally {
      this.saving = false;
    }
  }

  openDeviceSettings(id: number): void {
    this.screen.setFullscreen(false);
    this.ui.filter['device_id'] = id;
    // The document has its answer before the page gives way.
    setTimeout(() => {
      const entry = this.settingsEntry;
      if (!entry) return;
      this.ui.showViewEx(entry);
      setTimeout(() => this.ui.frames.setCurrent('settings', 'devices'));
    });
  }

  private get mayEditDevices(): boolean {
    return this.ui.functions['edit_devices'] === true;
  }

  private get settingsEntry() {
    return this.ui.headerLeftMenu?.find(({ view }) => view === 'settings');
  }

  private get address(): PluginAddress {
    return [this.ident, this.deviceId ?? 0, this.configuration, this.revision, this.mappingRevision];
  }

  // ——— sight and full screen

  private get isSeen(): boolean {
    return this.visible && !document.hidden;
  }

  onDocumentVisibilityChange(): void {
    if (document.hidden) {
      this.cameras.closeCamera();
      // Whoever leaves has not been held up.
      this.memory.forgetOpening();
    }
    this.backendBridge.setVisible(this.isSeen);
  }

  protected exitFullscreen(): void {
    // It lies above the page, or is about to.
    if (this.cameras.isShown) {
      this.cameras.closeCamera();
      this.popup.close();
    } else {
      void this.screen.exitSavedFullscreen(this.watch());
    }
  }
}
