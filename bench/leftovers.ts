import type { Page } from 'playwright-core';

export const KINDS = ['timer', 'socket', 'media element', 'worker'] as const;
export type Kind = (typeof KINDS)[number];

/** Where in the program each thing was made that is still there. */
export type Leftovers = Record<Kind, string[]>;

/** From now on each page of `page` counts what it starts, by the browser's own functions. */
export const countLeftovers = (page: Page): Promise<unknown> => page.addInitScript(count);

/** What is there now. Clean the heap first: a media element is there as long as somebody holds it. */
export const leftovers = (page: Page): Promise<Leftovers> =>
  page.evaluate(() => (window as unknown as { leftovers: () => Leftovers }).leftovers());

function count(): void {
  const there: Record<Kind, Map<unknown, string>> = {
    timer: new Map(),
    socket: new Map(),
    'media element': new Map(),
    worker: new Map(),
  };

  /** The libraries that every call passes through say nothing: the place is a handful of steps above them. */
  const place = (): string => {
    const { stackTraceLimit } = Error;
    Error.stackTraceLimit = 30;
    const lines = new Error().stack!.split('\n').slice(3);
    Error.stackTraceLimit = stackTraceLimit;
    const steps = lines.map((line) => line.trim().replace(/^at |https?:\/\/[^/]+\/|[()]/g, ''));
    return steps
      .filter((step) => !/polyfills|<anonymous>/.test(step))
      .slice(0, 5)
      .join(' < ');
  };

  const { setTimeout, setInterval, clearTimeout, clearInterval } = window;
  const { timer } = there;
  Object.assign(window, {
    setTimeout(work: TimerHandler, delay?: number, ...values: unknown[]) {
      const run = (...given: unknown[]) => {
        timer.delete(id);
        if (typeof work === 'function') work(...given);
      };
      const id = setTimeout(run, delay, ...values);
      timer.set(id, `${delay} ms: ${place()}`);
      return id;
    },
    setInterval(work: TimerHandler, delay?: number, ...values: unknown[]) {
      const id = setInterval(work, delay, ...values);
      timer.set(id, `every ${delay} ms: ${place()}`);
      return id;
    },
    // Either ends both kinds.
    clearTimeout(id?: number) {
      timer.delete(id);
      clearTimeout(id);
    },
    clearInterval(id?: number) {
      timer.delete(id);
      clearInterval(id);
    },
  });

  window.WebSocket = class extends WebSocket {
    constructor(...values: ConstructorParameters<typeof WebSocket>) {
      super(...values);
      there.socket.set(this, `${values[0]}: ${place()}`.replace(/\?[^:]*/, ''));
      this.addEventListener('close', () => there.socket.delete(this));
    }
  };

  window.Worker = class extends Worker {
    constructor(...values: ConstructorParameters<typeof Worker>) {
      super(...values);
      there.worker.set(this, place());
    }
    override terminate(): void {
      there.worker.delete(this);
      super.terminate();
    }
  };

  const media = there['media element'];
  const { createElement } = document;
  document.createElement = (name: string, options?: ElementCreationOptions) => {
    const element = createElement.call(document, name, options);
    if (element instanceof HTMLMediaElement) media.set(new WeakRef(element), place());
    return element;
  };
  window.Audio = new Proxy(Audio, {
    construct(target, values: [string?]) {
      const element = new target(...values);
      media.set(new WeakRef(element), place());
      return element;
    },
  });

  Object.assign(window, {
    leftovers() {
      for (const element of media.keys())
        if (!(element as WeakRef<HTMLMediaElement>).deref()) media.delete(element);
      return Object.fromEntries(Object.entries(there).map(([kind, things]) => [kind, [...things.values()]]));
    },
  });
}
