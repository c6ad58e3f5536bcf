import type { PageMemory } from './page-memory';

/** Shows a plugin's page on the whole screen, over everything else; its frame stays where it is. */
export class PageFullScreen {
  fullscreen = false;
  private previousFullScreen = false;

  constructor(
    private readonly surface: () => HTMLDialogElement,
    /** The shell hides its header and footer meanwhile. */
    private readonly shell: { fullScreen: boolean },
    private readonly memory: PageMemory,
    private readonly send: (message: Record<string, unknown>) => void,
  ) {}

  setFullscreen(on: boolean): void {
    if (this.fullscreen === on) return;
    const surface = this.surface();
    if (on) {
      if (!surface.showModal) throw new Error('Полный экран недоступен в этом браузере');
      surface.close();
      try {
        surface.showModal();
      } catch (failure) {
        surface.open = true;
        throw failure;
      }
      this.previousFullScreen = this.shell.fullScreen === true;
    } else {
      surface.close();
      // Not by `show`, which would take the keyboard into the frame.
      surface.open = surface.isConnected;
    }
    this.fullscreen = on;
    this.shell.fullScreen = on || this.previousFullScreen;
    this.send({ type: 'fullscreen', enabled: on });
  }

  /** As the user wants it: also the next time. */
  async changeFullscreen(on: boolean): Promise<void> {
    this.setFullscreen(on);
    await this.memory.saveViewState({ fullscreen: on });
  }

  async exitSavedFullscreen(isSame: () => boolean): Promise<void> {
    try {
      await this.changeFullscreen(false);
    } catch {
      if (!isSame()) return;
      this.send({ type: 'viewStateError', error: 'Не удалось сохранить полноэкранный режим' });
    }
  }
}
