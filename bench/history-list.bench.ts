import { setTimeout } from "node:timers/promises";
import { buildContactSheet, CONTACT_SHEET_FOLDER } from "../e2e/contactSheet/build";
import { fillHistory } from "../e2e/fillHistory";
import { getCenter, getStableCenter, type PhoneInBrowser, startPhone } from "../e2e/PhoneInBrowser";
import { playSpeech, SILENT_MICROPHONE } from "../e2e/playSpeech";
import { countFrames, type Frames, lateShare } from "./frames";
import { goal, rounds, summary } from "./report";

const ROWS = 50_000;
const LOADED = 10_000;
const PAGE = 20;
const SCROLLING = 5000;
/** Late pictures are few: one round tells nothing. */
const ROUNDS = rounds(4);
/** How much slower than this computer a phone is. */
const SLOWER = 4;
const DICTATIONS = rounds(10);
const SAID = "Please start without me.";
const TEXT = "I will be ten minutes late for the meeting. ";

/** Somebody who has dictated for years looks for a sentence. */
export default async function historyList(): Promise<void> {
  await buildContactSheet();
  const phone = await startPhone(SILENT_MICROPHONE, { webFolder: CONTACT_SHEET_FOLDER });
  await fillHistory(phone, years());
  await phone.page.evaluate(async () => {
    await window.phone.restart("main");
    window.phone.show("main");
  });
  const tab = await getCenter(phone.main.getByText("History", { exact: true }));
  await setTimeout(2000);
  const shown = phone.page.evaluate(firstRow);
  await phone.tap(tab);
  goal("the first rows stand after", `${(await shown).toFixed(0)} ms`, "100 ms");

  const { median, p95 } = summary(await newRows(phone));
  const delay = `${median.toFixed(0)} ms, 95th ${p95.toFixed(0)}`;
  goal("after its text, a dictation is the first row", delay, "100 ms");
  await phone.page.evaluate(() => window.phone.show("main"));

  const { times, bytes } = await phone.page.evaluate(loadMore, LOADED / PAGE);
  const [first, last] = [times.slice(0, PAGE), times.slice(-PAGE)].map(
    (times) => `${summary(times).median.toFixed(1)} ms`,
  );
  goal("the next 20 rows, at the beginning", first ?? "", "");
  goal(`the same after ${LOADED}`, last ?? "", "that");
  goal(`${LOADED} rows hold`, `${(bytes / 1e6).toFixed(1)} MB`, "15 MB");

  // The list draws more than is in sight, a few rows at a time.
  await setTimeout(SCROLLING);
  const devtools = await phone.page.context().newCDPSession(phone.page);
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: SLOWER });
  const { list, plain } = await scrollBoth(phone);
  goal("late frames while the list scrolls", lateShare(list), "1.3 × the next");
  goal("the same rows in a plain scroll view", lateShare(plain), "");
  await phone.close();
}

function add(sum: Frames, { late, all }: Frames): void {
  sum.late += late;
  sum.all += all;
}

/** How long after its text stands in the notes each of some dictations is the list's first row. */
async function newRows(phone: PhoneInBrowser): Promise<number[]> {
  phone.server.control.addRule({ path: "/ws/rt_voice_flow", at: "result", text: SAID, times: 0 });
  const times: number[] = [];
  while (times.length < DICTATIONS) {
    await phone.write();
    await phone.tap(
      await getStableCenter(phone.keyboard.getByLabel("Tap to speak", { exact: true })),
    );
    await playSpeech(phone, SAID);
    const delay = phone.page.evaluate(firstRowAfterText);
    await phone.tap(await phone.key("Tap again to finish"));
    times.push(await delay);
  }
  return times;
}

function firstRowAfterText(): Promise<number> {
  const { main } = window.frames as unknown as { main: Window & typeof globalThis };
  const { getState, subscribe } = main.app.useVoiceHistoryState;
  const before = getState().data[0]?.id;
  const text = new Promise<number>((resolve) => {
    const notes = document.querySelector(".notes textarea");
    notes?.addEventListener("input", () => resolve(performance.now()), { once: true });
  });
  const row = new Promise<number>((resolve) => {
    const stop = subscribe(({ data }) => {
      if (data[0]?.id === before || !data[0]?.refined_text) return;
      stop();
      // Drawn by the end of the next task, also behind another app.
      window.setTimeout(() => resolve(performance.now()));
    });
  });
  return Promise.all([text, row]).then(([text, row]) => row - text);
}

function* years() {
  const now = Date.now();
  for (let row = 0; row < ROWS; row++) {
    yield {
      created_at: now - row * 1_800_000,
      refined_text: TEXT.repeat(1 + (row % 4)),
      audio_context: JSON.stringify({ text: TEXT.repeat(40) }),
    };
  }
}

/** From the touch until the row is drawn. */
function firstRow(): Promise<number> {
  const { main } = window.frames as unknown as { main: Window & typeof globalThis };
  return new Promise((resolve) => {
    main.addEventListener(
      "pointerdown",
      () => {
        const start = performance.now();
        const look = () => {
          const rows = [...main.document.querySelectorAll("[role=button]")];
          if (
            rows.some((row) => row.textContent.includes("ten minutes") && row.checkVisibility())
          ) {
            resolve(performance.now() - start);
          } else requestAnimationFrame(look);
        };
        look();
      },
      { capture: true, once: true },
    );
  });
}

async function loadMore(pages: number) {
  const { app } = (window.frames as unknown as { main: Window }).main;
  const times: number[] = [];
  for (let page = 1; page < pages; page++) {
    const start = performance.now();
    await app.voiceHistoryActions.loadMoreHistory();
    times.push(performance.now() - start);
  }
  const { data } = app.useVoiceHistoryState.getState();
  const bytes = data.reduce((sum, { raw }) => sum + 2 * JSON.stringify(raw).length, 0);
  return { times, bytes };
}

/** The list and a copy of its rows that is drawn once, in turn. */
async function scrollBoth(phone: PhoneInBrowser): Promise<Record<"list" | "plain", Frames>> {
  const list = { late: 0, all: 0 };
  const plain = { late: 0, all: 0 };
  const view = await phone.main.locator(":root").evaluateHandle(findList);
  for (let round = 0; round < ROUNDS; round++) {
    add(list, await countFrames(phone, () => view.evaluate(scroll, SCROLLING)));
    const copy = await view.evaluateHandle(showCopy);
    add(plain, await countFrames(phone, () => copy.evaluate(scroll, SCROLLING)));
    await view.evaluate(showAgain);
  }
  return { list, plain };
}

function findList(root: Element): HTMLElement {
  const views = [...root.querySelectorAll("div")];
  const isLong = (view: Element) => view.scrollHeight > view.clientHeight + 1000;
  return views.findLast((view) => isLong(view) && view.clientHeight > 300) as HTMLElement;
}

async function showCopy(list: HTMLElement): Promise<HTMLElement> {
  const copy = list.cloneNode(false) as HTMLElement;
  const content = list.firstElementChild?.cloneNode(false) as HTMLElement;
  const cells = [...(list.firstElementChild?.children ?? [])].filter((cell) =>
    cell.textContent.includes("ten minutes"),
  );
  const drawn = cells.map((cell) => cell.outerHTML).join("");
  content.innerHTML = drawn.repeat(Math.ceil(1000 / cells.length));
  copy.append(content);
  list.before(copy);
  list.style.display = "none";
  for (const _ of [1, 2, 3]) await new Promise(requestAnimationFrame);
  return copy;
}

async function showAgain(list: HTMLElement): Promise<void> {
  list.previousElementSibling?.remove();
  list.style.display = "";
  for (const _ of [1, 2, 3]) await new Promise(requestAnimationFrame);
}

/** As far in the same time, however many pictures come late. */
async function scroll(view: HTMLElement, duration: number): Promise<void> {
  const [begin, start] = [view.scrollTop, performance.now()];
  for (let time = 0; time < duration; time = performance.now() - start) {
    view.scrollTop = begin + 1.8 * time;
    await new Promise(requestAnimationFrame);
  }
}
