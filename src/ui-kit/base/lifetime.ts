import type { Observable, Subscription } from 'rxjs';

/** What a component has started: all of it ends when the component does. */
export class Lifetime {
  private readonly subscriptions = new Set<Subscription>();
  private readonly timers = new Set<ReturnType<typeof setTimeout>>();
  private over = false;

  /** Calls `handler` with everything the stream publishes, for as long as the component lives. */
  listen<T>(stream: Observable<T>, handler: (value: T) => void): Subscription {
    const subscription = stream.subscribe(handler);
    if (this.over) subscription.unsubscribe();
    else this.subscriptions.add(subscription);
    subscription.add(() => this.subscriptions.delete(subscription));
    return subscription;
  }

  /** Does `work` after some milliseconds; returns how to call it off. */
  after(ms: number, work: () => void): () => void {
    if (this.over) return () => {};
    const timer = setTimeout(() => {
      this.timers.delete(timer);
      work();
    }, ms);
    this.timers.add(timer);
    return () => {
      clearTimeout(timer);
      this.timers.delete(timer);
    };
  }

  end(): void {
    this.over = true;
    for (const subscription of [...this.subscriptions]) subscription.unsubscribe();
    for (const timer of this.timers) clearTimeout(timer);
    this.timers.clear();
  }
}
