import { setTimeout } from "node:timers/promises";
import { fillHistory } from "../e2e/fillHistory";
import {
  getCenter,
  getStableCenter,
  launchPhone,
  type PhoneInBrowser,
} from "../e2e/PhoneInBrowser";
import { COMPUTER_MICROPHONE_OFF, playSpeech } from "../e2e/playSpeech";
import { buildTestPages, TEST_PAGES_BUILD_FOLDER } from "../e2e/testPages/build";
import { countFrames, type FrameCounts, formatDroppedFramePercentage } from "./frames";
import { getRepetitionCount, printResult, summarizeTimes } from "./report";

const ROW_COUNT = 50_000;
const LOADED_ROW_COUNT = 10_000;
const PAGE_SIZE = 20;
const SCROLL_DURATION_MS = 5000;
/** Dropped frames are too rare to measure in a single round. */
const ROUNDS = getRepetitionCount(4);
/** CPU throttling factor, to approximate a phone. */
const CPU_SLOWDOWN = 4;
const DICTATION_COUNT = getRepetitionCount(10);
const SPOKEN_TEXT = "Please start without me.";
const ROW_TEXT = "I will be ten minutes late for the meeting. ";

/** Measures how fast the history screen is for a user who has dictated for years. */
export default async function benchmarkHistoryList(): Promise<void> {
  await buildTestPages();
  const phone = await launchPhone(COMPUTER_MICROPHONE_OFF, {
    webBuildFolder: TEST_PAGES_BUILD_FOLDER,
  });
  await fillHistory(phone, createHistoryRows());
  await phone.page.evaluate(async () => {
    await window.phone.restart("main");
    window.phone.show("main");
  });
  const tab = await getCenter(phone.mainApp.getByText("History", { exact: true }));
  await setTimeout(2000);
  const firstRowTime = phone.page.evaluate(measureTimeToFirstRow);
  await phone.tap(tab);
  printResult(
    "first rows after opening the history",
    `${(await firstRowTime).toFixed(0)} ms`,
    "100 ms",
  );

  const { median, p95 } = summarizeTimes(await measureNewRowDelays(phone));
  const delay = `${median.toFixed(0)} ms, p95 ${p95.toFixed(0)} ms`;
  printResult("from text in Notes to new history row", delay, "100 ms");
  await phone.page.evaluate(() => window.phone.show("main"));

  const { times, bytes } = await phone.page.evaluate(
    loadHistoryPages,
    LOADED_ROW_COUNT / PAGE_SIZE,
  );
  const [first, last] = [times.slice(0, PAGE_SIZE), times.slice(-PAGE_SIZE)].map(
    (times) => `${summarizeTimes(times).median.toFixed(1)} ms`,
  );
  printResult("loading the next 20 rows", first ?? "", "none");
  printResult(`the same after ${LOADED_ROW_COUNT} rows`, last ?? "", "the value above");
  printResult(`memory for ${LOADED_ROW_COUNT} rows`, `${(bytes / 1e6).toFixed(1)} MB`, "15 MB");

  // The list renders off-screen rows in small batches. Give it time to finish.
  await setTimeout(SCROLL_DURATION_MS);
  const devtools = await phone.page.context().newCDPSession(phone.page);
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: CPU_SLOWDOWN });
  const { list, plain } = await compareScrolling(phone);
  printResult(
    "dropped frames while the list scrolls",
    formatDroppedFramePercentage(list),
    "1.3 × the value below",
  );
  printResult("the same without the list component", formatDroppedFramePercentage(plain), "none");
  await phone.close();
}

function addFrameCounts(sum: FrameCounts, { dropped, total }: FrameCounts): void {
  sum.dropped += dropped;
  sum.total += total;
}

/** Measures how much later a dictation appears in the history than in the Notes app. */
async function measureNewRowDelays(phone: PhoneInBrowser): Promise<number[]> {
  phone.server.control.addRule({
    path: "/ws/rt_voice_flow",
    at: "result",
    text: SPOKEN_TEXT,
    times: 0,
  });
  const times: number[] = [];
  while (times.length < DICTATION_COUNT) {
    await phone.openNote();
    await phone.tap(
      await getStableCenter(phone.keyboard.getByLabel("Tap to speak", { exact: true })),
    );
    await playSpeech(phone, SPOKEN_TEXT);
    const delay = phone.page.evaluate(measureDelayFromTextToRow);
    await phone.tap(await phone.getKeyCenter("Tap again to finish"));
    times.push(await delay);
  }
  return times;
}

function measureDelayFromTextToRow(): Promise<number> {
  const { main } = window.frames as unknown as { main: Window & typeof globalThis };
  const { getState, subscribe } = main.testApi.useVoiceHistoryState;
  const previousId = getState().data[0]?.id;
  const text = new Promise<number>((resolve) => {
    const notes = document.querySelector(".notes textarea");
    notes?.addEventListener("input", () => resolve(performance.now()), { once: true });
  });
  const row = new Promise<number>((resolve) => {
    const unsubscribe = subscribe(({ data }) => {
      if (data[0]?.id === previousId || !data[0]?.refined_text) return;
      unsubscribe();
      // By the next task, the row has been rendered.
      window.setTimeout(() => resolve(performance.now()));
    });
  });
  return Promise.all([text, row]).then(([text, row]) => row - text);
}

function* createHistoryRows() {
  const now = Date.now();
  for (let row = 0; row < ROW_COUNT; row++) {
    yield {
      created_at: now - row * 1_800_000,
      refined_text: ROW_TEXT.repeat(1 + (row % 4)),
      audio_context: JSON.stringify({ text: ROW_TEXT.repeat(40) }),
    };
  }
}

/** Measures the time from a touch until the first row is visible. */
function measureTimeToFirstRow(): Promise<number> {
  const { main } = window.frames as unknown as { main: Window & typeof globalThis };
  return new Promise((resolve) => {
    main.addEventListener(
      "pointerdown",
      () => {
        const start = performance.now();
        const checkFrame = () => {
          const rows = [...main.document.querySelectorAll("[role=button]")];
          if (
            rows.some((row) => row.textContent.includes("ten minutes") && row.checkVisibility())
          ) {
            resolve(performance.now() - start);
          } else requestAnimationFrame(checkFrame);
        };
        checkFrame();
      },
      { capture: true, once: true },
    );
  });
}

async function loadHistoryPages(pages: number) {
  const { testApi } = (window.frames as unknown as { main: Window }).main;
  const times: number[] = [];
  for (let page = 1; page < pages; page++) {
    const start = performance.now();
    await testApi.voiceHistoryActions.loadMoreHistory();
    times.push(performance.now() - start);
  }
  const { data } = testApi.useVoiceHistoryState.getState();
  const bytes = data.reduce((sum, { raw }) => sum + 2 * JSON.stringify(raw).length, 0);
  return { times, bytes };
}

/**
 * Counts dropped frames while the list scrolls and, for comparison, while a static copy of its rows
 * scrolls.
 */
async function compareScrolling(
  phone: PhoneInBrowser,
): Promise<Record<"list" | "plain", FrameCounts>> {
  const list = { dropped: 0, total: 0 };
  const plain = { dropped: 0, total: 0 };
  const view = await phone.mainApp.locator(":root").evaluateHandle(findHistoryList);
  for (let round = 0; round < ROUNDS; round++) {
    addFrameCounts(
      list,
      await countFrames(phone, () => view.evaluate(scrollFor, SCROLL_DURATION_MS)),
    );
    const copy = await view.evaluateHandle(replaceListWithStaticCopy);
    addFrameCounts(
      plain,
      await countFrames(phone, () => copy.evaluate(scrollFor, SCROLL_DURATION_MS)),
    );
    await view.evaluate(restoreHistoryList);
  }
  return { list, plain };
}

function findHistoryList(root: Element): HTMLElement {
  const views = [...root.querySelectorAll("div")];
  const isScrollable = (view: Element) => view.scrollHeight > view.clientHeight + 1000;
  return views.findLast((view) => isScrollable(view) && view.clientHeight > 300) as HTMLElement;
}

async function replaceListWithStaticCopy(list: HTMLElement): Promise<HTMLElement> {
  const copy = list.cloneNode(false) as HTMLElement;
  const content = list.firstElementChild?.cloneNode(false) as HTMLElement;
  const cells = [...(list.firstElementChild?.children ?? [])].filter((cell) =>
    cell.textContent.includes("ten minutes"),
  );
  const cellHtml = cells.map((cell) => cell.outerHTML).join("");
  content.innerHTML = cellHtml.repeat(Math.ceil(1000 / cells.length));
  copy.append(content);
  list.before(copy);
  list.style.display = "none";
  for (const _ of [1, 2, 3]) await new Promise(requestAnimationFrame);
  return copy;
}

async function restoreHistoryList(list: HTMLElement): Promise<void> {
  list.previousElementSibling?.remove();
  list.style.display = "";
  for (const _ of [1, 2, 3]) await new Promise(requestAnimationFrame);
}

/** Scrolls at a constant speed, so that dropped frames don't change the distance. */
async function scrollFor(view: HTMLElement, duration: number): Promise<void> {
  const [startOffset, startTime] = [view.scrollTop, performance.now()];
  for (let time = 0; time < duration; time = performance.now() - startTime) {
    view.scrollTop = startOffset + 1.8 * time;
    await new Promise(requestAnimationFrame);
  }
}
