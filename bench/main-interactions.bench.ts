import { setTimeout } from "node:timers/promises";
import { getStableCenter, launchPhone, type PhoneInBrowser } from "../e2e/PhoneInBrowser";
import keyboardInGerman from "../src/locales/keyboard/de.json";
import keyboardInSwedish from "../src/locales/keyboard/sv.json";
import mainInGerman from "../src/locales/main/de.json";
import mainInSwedish from "../src/locales/main/sv.json";
import { getRoundCount, printResult, summarizeTimes } from "./report";

const ROUNDS = getRoundCount(10);
/** Each with a text that only its page has. */
const TAB_TEXTS = {
  History: "Keep history",
  Dictionary: "Manually-added",
  Account: "Help center",
  Home: "Words dictated",
};
const SEARCH_TERM = "jap";
const LANGUAGES = [
  { name: "Deutsch", main: mainInGerman, keyboard: keyboardInGerman },
  { name: "svenska", main: mainInSwedish, keyboard: keyboardInSwedish },
];

/** How soon the main app shows what was asked for: a tab, a search, another language. */
export default async function benchmarkMainInteractions(): Promise<void> {
  const phone = await launchPhone();
  const findText = (text: string) => phone.mainApp.getByText(text, { exact: true }).last();
  const tap = async (text: string) => phone.tap(await getStableCenter(findText(text)));
  const times = {
    first: [] as number[],
    again: [] as number[],
    search: [] as number[],
    main: [] as number[],
    keyboard: [] as number[],
  };

  await phone.page.evaluate(() => window.phone.show("main"));
  for (let round = 0; round < ROUNDS; round++) {
    await phone.page.evaluate(() => window.phone.restart("main"));
    await findText(TAB_TEXTS.Home).waitFor();
    for (const kind of ["first", "again"] as const) {
      for (const [name, text] of Object.entries(TAB_TEXTS)) {
        await setTimeout(300);
        const elapsed = measureUntilVisible(phone, "main", "pointerdown", text);
        await tap(name);
        // Home has been there from the start.
        times[name === "Home" ? "again" : kind].push(await elapsed);
      }
    }
  }

  const field = phone.mainApp.locator("input").last();
  for (let round = 0; round < ROUNDS; round++) {
    await phone.page.evaluate(() => window.phone.open("talvoran://translation-language"));
    await phone.tap(await getStableCenter(field));
    await phone.waitForAnimations(".keyboard");
    for (let length = 1; length <= SEARCH_TERM.length; length++) {
      // Each letter leaves fewer of them.
      const elapsed = measureUntilVisible(phone, "main", "input");
      await field.fill(SEARCH_TERM.slice(0, length));
      times.search.push(await elapsed);
    }
    await phone.page.evaluate(() => window.phone.back());
    await phone.page.evaluate(() => window.phone.back());

    const { name, main, keyboard } = LANGUAGES[round % 2] as (typeof LANGUAGES)[number];
    await phone.page.evaluate(() => window.phone.open("talvoran://interface-language"));
    await phone.tap(await getStableCenter(field));
    await phone.waitForAnimations(".keyboard");
    await field.fill(name);
    const mainElapsed = measureUntilVisible(
      phone,
      "main",
      "pointerdown",
      main.interface_language__title,
    );
    const { voice_dictation__speak_title__tap_to_speak: title } = keyboard;
    const keyboardElapsed = measureUntilVisible(phone, "keyboard", "pointerdown", title);
    await tap(name);
    times.main.push(await mainElapsed);
    times.keyboard.push(await keyboardElapsed);
    await field.waitFor({ state: "detached" });
  }

  const formatTimes = (times: number[]) => {
    const { median, p95 } = summarizeTimes(times);
    return `${median.toFixed(0)}, 95th ${p95.toFixed(0)} ms`;
  };
  printResult("a tab opened for the first time is there after", formatTimes(times.first), "100 ms");
  printResult("one that was open before", formatTimes(times.again), "one frame");
  printResult("a letter narrows the languages within", formatTimes(times.search), "50 ms");
  printResult("the main app speaks another language after", formatTimes(times.main), "300 ms");
  printResult("the keyboard on screen does after", formatTimes(times.keyboard), "300 ms");
  await phone.close();
}

/**
 * From an event in the main app until a text is in sight in one of the apps;
 * without a text, until the list of languages has changed.
 */
const measureUntilVisible = (
  phone: PhoneInBrowser,
  frame: "main" | "keyboard",
  event: string,
  text?: string,
): Promise<number> =>
  phone.page.evaluate(
    ([frame, event, text]) => {
      const frames = window.frames as unknown as Record<string, Window & typeof globalThis>;
      const { main, [frame]: watchedWindow } = frames;
      if (!main || !watchedWindow) throw new Error("The app does not run.");
      const { document } = watchedWindow;
      const isTextVisible = () => {
        const path = `//*[text()="${text}"]`;
        const all = document.evaluate(path, document, null, XPathResult.ORDERED_NODE_SNAPSHOT_TYPE);
        for (let index = 0; index < all.snapshotLength; index++) {
          if ((all.snapshotItem(index) as Element).checkVisibility()) return true;
        }
        return false;
      };
      const previousText = document.body.textContent;
      const isDone = text ? isTextVisible : () => document.body.textContent !== previousText;
      return new Promise<number>((resolve) => {
        const startMeasurement = () => {
          const start = performance.now();
          const checkFrame = () => {
            if (isDone()) resolve(performance.now() - start);
            else requestAnimationFrame(checkFrame);
          };
          requestAnimationFrame(checkFrame);
        };
        main.addEventListener(event, startMeasurement, { capture: true, once: true });
      });
    },
    [frame, event, text] as const,
  );
