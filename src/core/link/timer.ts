import { NgZone } from '@angular/core';

/** One timer: a new start replaces the one that runs. It fires outside Angular's zone. */
export class Timer {
  private id?: ReturnType<typeof setTimeout>;

  constructor(private readonly zone: NgZone) {}

  start(delay: number, work: () => void): void {
    this.stop();
    this.id = this.zone.runOutsideAngular(() => setTimeout(work, delay));
  }

  stop(): void {
    clearTimeout(this.id);
  }
}
