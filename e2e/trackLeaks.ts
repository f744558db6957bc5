import type { CDPSession } from "playwright-core";
import type { PhoneInBrowser } from "./PhoneInBrowser";

export interface ResourceUsage {
  timers: number;
  views: number;
  listeners: number;
  kilobytes: number;
}

/**
 * Starts to track an app's timers. Returns a function that counts the pending timers, DOM nodes and
 * event listeners, and measures the memory usage.
 */
export async function trackLeaks(phone: PhoneInBrowser, app: "main" | "keyboard") {
  const countOpenTimers = await trackTimers(phone, app);
  const devtools = await phone.page.context().newCDPSession(phone.page);
  await devtools.send("Performance.enable");
  return async (): Promise<ResourceUsage> => {
    // Wait until pending animations and requests have ended.
    await phone.page.waitForTimeout(1500);
    for (let round = 0; round < 3; round++) await devtools.send("HeapProfiler.collectGarbage");
    const { metrics } = await devtools.send("Performance.getMetrics");
    const getMetric = (name: string) => metrics.find((metric) => metric.name === name)?.value ?? 0;
    return {
      timers: await countOpenTimers(),
      views: getMetric("Nodes"),
      listeners: getMetric("JSEventListeners"),
      kilobytes: await measureHeapKilobytes(devtools),
    };
  };
}

/**
 * Returns the size of the JavaScript heap, excluding compiled code and the browser's own objects.
 * These grow irregularly even without a leak, for example with each delayed frame.
 */
async function measureHeapKilobytes(devtools: CDPSession): Promise<number> {
  const chunks: string[] = [];
  const addChunk = ({ chunk }: { chunk: string }) => chunks.push(chunk);
  devtools.on("HeapProfiler.addHeapSnapshotChunk", addChunk);
  await devtools.send("HeapProfiler.takeHeapSnapshot", { reportProgress: false });
  devtools.off("HeapProfiler.addHeapSnapshotChunk", addChunk);
  const { snapshot, nodes } = JSON.parse(chunks.join(""));
  const { node_fields: fields, node_types: types } = snapshot.meta;
  const [typeIndex, sizeIndex] = [fields.indexOf("type"), fields.indexOf("self_size")];
  let bytes = 0;
  for (let offset = 0; offset < nodes.length; offset += fields.length)
    if (!IGNORED_HEAP_NODE_TYPES.has(types[0][nodes[offset + typeIndex]]))
      bytes += nodes[offset + sizeIndex];
  return bytes / 1e3;
}

const IGNORED_HEAP_NODE_TYPES = new Set(["code", "native"]);

/** Wraps an app's timer functions, and returns a function that counts the pending timers. */
async function trackTimers(phone: PhoneInBrowser, app: string): Promise<() => Promise<number>> {
  await phone.page.evaluate((app) => {
    const frame = document.querySelector<HTMLIFrameElement>(`iframe[name=${app}]`);
    const appWindow = frame?.contentWindow as Window & typeof globalThis;
    const openTimers = new Set<unknown>();
    const { setTimeout, clearTimeout, setInterval, clearInterval } = appWindow;
    Object.assign(window, { openTimers });
    Object.assign(appWindow, {
      setTimeout(callback: () => void, delay?: number) {
        const timer = setTimeout(() => {
          openTimers.delete(timer);
          callback();
        }, delay);
        openTimers.add(timer);
        return timer;
      },
      setInterval(callback: () => void, delay?: number) {
        const timer = setInterval(callback, delay);
        openTimers.add(timer);
        return timer;
      },
      clearTimeout(timer: number) {
        openTimers.delete(timer);
        clearTimeout(timer);
      },
      clearInterval(timer: number) {
        openTimers.delete(timer);
        clearInterval(timer);
      },
    });
  }, app);
  return () =>
    phone.page.evaluate(() => (window as unknown as { openTimers: Set<unknown> }).openTimers.size);
}
