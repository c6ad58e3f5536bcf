import { isRecord } from '../core/records/intake';
import type { DashboardCameraAction } from '../core/records/hub';
import type { CameraPopupService, CameraTarget } from '../core/ui/camera-popup.service';
import type { BridgeResponse } from './backend-bridge';
import { isId } from './page-checks';

/** What the cameras need of the page, which owns them. */
export interface CameraPage {
  readonly isPlan: boolean;
  readonly mayViewVideo: boolean;
  /** Somebody can see the page, and the hub's notices about this plugin are for it. */
  hears(pluginIdent: string): boolean;
  /** Whether the same document, hub and, if asked for, plan are still there later on. */
  watch(hub?: boolean, plan?: boolean): () => boolean;
  requestPlugin(feature: unknown, operation: unknown, args: unknown): Promise<BridgeResponse | undefined>;
}

export const CONTEXT_CHANGED = 'Контекст дашборда изменился';

const isPlace = (value: unknown): boolean =>
  typeof value === 'string' && value.length > 0 && value.length <= 100;

/** Opens cameras for a plugin's page: those that people touch on a plan, and those that the plugin announces. */
export class PageCameras {
  cameraOpening = false;
  /** Closing ends whatever is on its way. */
  private cameraRun = 0;

  constructor(
    private readonly page: CameraPage,
    private readonly popup: CameraPopupService,
  ) {}

  get isShown(): boolean {
    return this.cameraOpening || this.popup.active;
  }

  /** Only a camera that this page has opened. */
  closeCamera(): void {
    this.cameraRun++;
    this.cameraOpening = false;
    this.popup.close(this.page);
  }

  async openCameraFromPlan(floorId: unknown, id: unknown): Promise<void> {
    if (this.cameraOpening) throw new Error('Дождитесь открытия камеры');
    if (!this.page.mayViewVideo) throw new Error('Нет доступа к просмотру камер');
    if (!this.page.isPlan || !isPlace(floorId) || !isPlace(id)) {
      throw new Error('Некорректный запрос камеры');
    }
    await this.open(this.page.watch(true, true), async (current) => {
      const args = { floorId, id, open: true };
      const reply = await this.page.requestPlugin('cameras', 'snapshot', args);
      if (!current()) throw new Error(CONTEXT_CHANGED);
      return toTarget(reply);
    });
  }

  async handleDashboardCameraAction({ pluginIdent, action }: DashboardCameraAction): Promise<void> {
    const { page } = this;
    if (!page.hears(pluginIdent) || (action.type === 'camera.open' && !page.mayViewVideo)) return;
    if (action.type === 'camera.close') {
      this.closeCamera();
      return;
    }
    const isSame = page.watch(false);
    const { ident } = action;
    await this.open(
      () => isSame() && page.hears(pluginIdent),
      async () => ({ ident }),
    ).catch(() => undefined);
  }

  private async open(
    isWanted: () => boolean,
    find: (current: () => boolean) => Promise<CameraTarget>,
  ): Promise<void> {
    this.closeCamera();
    const run = this.cameraRun;
    const current = () => run === this.cameraRun && isWanted();
    this.cameraOpening = true;
    try {
      const target = await find(current);
      await this.popup.open(target, { owner: this.page, current });
    } finally {
      if (run === this.cameraRun) this.cameraOpening = false;
    }
  }
}

function toTarget(reply: BridgeResponse | undefined): CameraTarget {
  const open = reply && 'result' in reply ? reply.result['open'] : null;
  const { deviceId, ident } = isRecord(open) ? open : {};
  if (!isId(deviceId) || typeof ident !== 'string' || !ident || ident.length > 200) {
    throw new Error('Камера не сопоставлена. Проверьте обновление плагина');
  }
  return { deviceId, ident };
}
