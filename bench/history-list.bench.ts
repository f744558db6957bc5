import { setTimeout } from "node:timers/promises";
import { buildContactSheet, CONTACT_SHEET_FOLDER } from "../e2e/contactSheet/build";
import { fillHistory } from "../e2e/fillHistory";
import { middle, type PhoneInBrowser, startPhone } from "../e2e/PhoneInBrowser";
import { countFrames, lateShare } from "./frames";
import { goal, summary } from "./report";

const ROWS = 50_000;
const LOADED = 10_000;
const PAGE = 20;
const SCROLLING = 5000;
const TEXT = "I will be ten minutes late for the meeting. ";

/** Somebody who has dictated for years looks for a sentence. */
export default async function historyList(): Promise<void> {
  await buildContactSheet();
  const phone = await startPhone({}, { webFolder: CONTACT_SHEET_FOLDER });
  await fillHistory(phone, years());
  await phone.page.evaluate(async () => {
    await window.phone.restart("main");
    window.phone.show("main");
  });
  const tab = await middle(phone.main.getByText("History", { exact: true }));
  await setTimeout(2000);
  const shown = phone.page.evaluate(firstRow);
  await phone.tap(tab);
  goal("the first rows stand after", `${(await shown).toFixed(0)} ms`, "100 ms");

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
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: 4 });
  const list = await countFrames(phone, () => scroll(phone, false));
  const plain = await countFrames(phone, () => scroll(phone, true));
  goal("late frames while the list scrolls", lateShare(list), "1.3 × the next");
  goal("the same rows in a plain scroll view", lateShare(plain), "");
  await phone.close();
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

const scroll = (phone: PhoneInBrowser, isPlain: boolean) =>
  phone.page.evaluate(
    async ([isPlain, duration]) => {
      const { document } = (window.frames as unknown as { main: Window }).main;
      const lists = [...document.querySelectorAll<HTMLElement>("div")].filter(
        (each) => each.scrollHeight > each.clientHeight + 1000 && each.clientHeight > 300,
      );
      let list = lists.at(-1) as HTMLElement;
      if (isPlain) {
        const rows = [...list.querySelectorAll("[role=button]")].map((row) => row.outerHTML);
        const plain = list.cloneNode(false) as HTMLElement;
        plain.innerHTML = rows.join("").repeat(Math.ceil(1000 / rows.length));
        list.replaceWith(plain);
        list = plain;
      }
      const start = performance.now();
      while (performance.now() - start < duration) {
        list.scrollTop += 30;
        await new Promise(requestAnimationFrame);
      }
    },
    [isPlain, SCROLLING] as const,
  );
