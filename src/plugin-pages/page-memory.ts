import type { StorageService } from '../core/store/storage.service';
import {
  MAX_CAMERA_VIEWS,
  normalizeCameraViews,
  normalizeCameraViewState,
  type CameraView,
  type CameraViews,
  type PluginViewState,
} from './page-checks';
import { WorkChain } from './work-chain';

interface StoredPage {
  viewState: PluginViewState;
  cameraViews: CameraViews;
  /** Where both come from. */
  viewKey: string;
  cameraKey: string;
}

/** How people left a plugin's page on this device: its floor, its full screen, where its cameras stood. */
export class PageMemory {
  viewState = normalizeCameraViewState(null);
  cameraViews: CameraViews = {};

  private viewStorageKey = '';
  private cameraStorageKey = '';
  private openingKey = '';
  private readonly viewWrites = new WorkChain();
  private readonly cameraWrites = new WorkChain();

  constructor(private readonly storage: Pick<StorageService, 'server_id' | 'getObject' | 'setObject'>) {}

  /** What the store cannot give begins anew. */
  async read(deviceId: number, ident: string): Promise<StoredPage> {
    const key = (name: string) =>
      `${this.storage.server_id}_plugin-web-${name}_${deviceId}_${encodeURIComponent(ident)}`;
    const [viewKey, cameraKey] = [key('view'), key('camera')];
    const get = async (from: string, writes: WorkChain) => {
      await writes.settled;
      return this.storage.getObject(from).catch(() => null);
    };
    const [state, views] = await Promise.all([
      get(viewKey, this.viewWrites),
      get(cameraKey, this.cameraWrites),
    ]);
    return {
      viewState: normalizeCameraViewState(state),
      cameraViews: normalizeCameraViews(views),
      viewKey,
      cameraKey,
    };
  }

  open({ viewState, cameraViews, viewKey, cameraKey }: StoredPage): void {
    Object.assign(this, { viewState, cameraViews });
    this.viewStorageKey = viewKey;
    this.cameraStorageKey = cameraKey;
  }

  close(): void {
    this.viewStorageKey = '';
    this.forgetOpening();
  }

  /**
   * A document that never ends its work holds up the whole client: then it stays noted, and the next start shows the rooms.
   * The store would be too slow for a page that ends.
   */
  noteOpening(deviceId: number): void {
    this.openingKey = `${this.storage.server_id}_plugin-opening`;
    try {
      localStorage.setItem(this.openingKey, String(deviceId));
    } catch {
      // It is full or closed: the page opens all the same.
    }
  }

  forgetOpening(): void {
    if (this.openingKey) localStorage.removeItem(this.openingKey);
    this.openingKey = '';
  }

  /** In force at once, also when the store fails. */
  async saveViewState(patch: Partial<PluginViewState>): Promise<void> {
    const { viewStorageKey } = this;
    if (!viewStorageKey) throw new Error('Хранилище дашборда ещё не готово');
    const state = normalizeCameraViewState({ ...this.viewState, ...patch });
    this.viewState = state;
    await this.viewWrites.add(() => this.storage.setObject(viewStorageKey, state));
  }

  async saveCameraView(key: string, view: CameraView): Promise<void> {
    const { cameraStorageKey, cameraViews } = this;
    cameraViews[key] = view;
    const [oldest, ...others] = Object.keys(cameraViews);
    if (others.length >= MAX_CAMERA_VIEWS) delete cameraViews[oldest];
    const copy = { ...cameraViews };
    await this.cameraWrites.add(() => this.storage.setObject(cameraStorageKey, copy));
  }
}
