import { Injectable } from '@angular/core';
import { Subject } from 'rxjs';

/** What lies over the page, the newest on top: Back and Escape close it before they do anything else, one at a time. */
@Injectable({ providedIn: 'root' })
export class Layers {
  readonly opened = new Subject<void>();
  /** Closes what stays above all that opens later, while there is such a layer. */
  first?: () => void;
  private readonly layers: (() => void)[] = [];

  /** What comes back tells that the layer has gone. */
  add(close: () => void): () => void {
    this.layers.push(close);
    this.opened.next();
    return () => {
      const index = this.layers.indexOf(close);
      if (index >= 0) this.layers.splice(index, 1);
    };
  }

  get open(): boolean {
    return this.layers.length > 0;
  }

  /** Whether there was one. */
  closeTop(): boolean {
    const close = this.first ?? this.layers.at(-1);
    close?.();
    return close !== undefined;
  }
}
