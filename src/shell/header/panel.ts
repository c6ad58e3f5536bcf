import type { StorageService } from '../../core/store/storage.service';

const FOLDING = 250;

/** A panel that unfolds and folds: it exists from the first moment to the last, and is open in between. */
export class Panel {
  exists = false;
  open = false;
  private timer?: ReturnType<typeof setTimeout>;

  constructor(private readonly storage: StorageService) {}

  unfold(): void {
    clearTimeout(this.timer);
    this.exists = true;
    // One turn folded, so that the eye sees where it comes from.
    this.timer = setTimeout(() => (this.open = true));
  }

  close(folded = () => {}): void {
    clearTimeout(this.timer);
    this.open = false;
    const end = () => {
      this.exists = false;
      folded();
    };
    this.timer = setTimeout(end, this.storage.settings.animation ? FOLDING : 0);
  }

  end(): void {
    clearTimeout(this.timer);
  }
}
