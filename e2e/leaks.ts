import type { CDPSession } from "playwright-core";
import type { PhoneInBrowser } from "./PhoneInBrowser";

export interface Leftovers {
  timers: number;
  views: number;
  listeners: number;
  kilobytes: number;
}

/** Counts from now on what an app keeps: its own timers, and what the browser holds for it. */
export async function trackLeaks(phone: PhoneInBrowser, app: "main" | "keyboard") {
  const openTimers = await countTimers(phone, app);
  const devtools = await phone.page.context().newCDPSession(phone.page);
  await devtools.send("Performance.enable");
  return async (): Promise<Leftovers> => {
    // What has just ended comes to rest.
    await phone.page.waitForTimeout(1500);
    for (let time = 0; time < 3; time++) await devtools.send("HeapProfiler.collectGarbage");
    const { metrics } = await devtools.send("Performance.getMetrics");
    const of = (name: string) => metrics.find((metric) => metric.name === name)?.value ?? 0;
    return {
      timers: await openTimers(),
      views: of("Nodes"),
      listeners: of("JSEventListeners"),
      kilobytes: await weighValues(devtools),
    };
  };
}

/**
 * What the app's own values weigh. The browser adds code that it makes of the app's as
 * it goes, and notes on each picture that came late: both grow for long, and by chance.
 */
async function weighValues(devtools: CDPSession): Promise<number> {
  const chunks: string[] = [];
  const add = ({ chunk }: { chunk: string }) => chunks.push(chunk);
  devtools.on("HeapProfiler.addHeapSnapshotChunk", add);
  await devtools.send("HeapProfiler.takeHeapSnapshot", { reportProgress: false });
  devtools.off("HeapProfiler.addHeapSnapshotChunk", add);
  const { snapshot, nodes } = JSON.parse(chunks.join(""));
  const { node_fields: fields, node_types: types } = snapshot.meta;
  const [type, size] = [fields.indexOf("type"), fields.indexOf("self_size")];
  let bytes = 0;
  for (let node = 0; node < nodes.length; node += fields.length)
    if (!BROWSERS_OWN.has(types[0][nodes[node + type]])) bytes += nodes[node + size];
  return bytes / 1e3;
}

const BROWSERS_OWN = new Set(["code", "native"]);

/** Timers that have neither run nor been cleared. */
async function countTimers(phone: PhoneInBrowser, app: string): Promise<() => Promise<number>> {
  await phone.page.evaluate((app) => {
    const frame = document.querySelector<HTMLIFrameElement>(`iframe[name=${app}]`);
    const runtime = frame?.contentWindow as Window & typeof globalThis;
    const open = new Set<unknown>();
    const { setTimeout, clearTimeout, setInterval, clearInterval } = runtime;
    Object.assign(window, { openTimers: open });
    Object.assign(runtime, {
      setTimeout(run: () => void, delay?: number) {
        const timer = setTimeout(() => {
          open.delete(timer);
          run();
        }, delay);
        open.add(timer);
        return timer;
      },
      setInterval(run: () => void, delay?: number) {
        const timer = setInterval(run, delay);
        open.add(timer);
        return timer;
      },
      clearTimeout(timer: number) {
        open.delete(timer);
        clearTimeout(timer);
      },
      clearInterval(timer: number) {
        open.delete(timer);
        clearInterval(timer);
      },
    });
  }, app);
  return () =>
    phone.page.evaluate(() => (window as unknown as { openTimers: Set<unknown> }).openTimers.size);
}
