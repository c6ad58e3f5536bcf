import type { Browser, Page } from 'playwright-core';

interface TraceEvent {
  name: string;
  ph: string;
  pid: number;
  tid: number;
  /** Microseconds. */
  dur?: number;
  args: { name?: string };
}

/** How long the page's main thread was busy in all, and the longest that it could not answer; milliseconds. */
export async function mainThread(browser: Browser, page: Page, work: () => Promise<void>) {
  await browser.startTracing(page, { categories: ['toplevel', '__metadata'] });
  await work();
  const trace = JSON.parse((await browser.stopTracing()).toString()) as { traceEvents: TraceEvent[] };
  const events = trace.traceEvents;
  const mains = events.filter(({ name, args }) => name === 'thread_name' && args.name === 'CrRendererMain');
  const totals = mains.map((main) => {
    const tasks = events.filter(
      ({ name, ph, pid, tid }) =>
        name === 'ThreadControllerImpl::RunTask' && ph === 'X' && pid === main.pid && tid === main.tid,
    );
    const times = tasks.map(({ dur = 0 }) => dur / 1000);
    return { busy: times.reduce((sum, time) => sum + time, 0), longest: Math.max(0, ...times) };
  });
  // Chromium keeps a spare renderer, which idles.
  return totals.reduce((most, total) => (total.busy > most.busy ? total : most), { busy: 0, longest: 0 });
}
