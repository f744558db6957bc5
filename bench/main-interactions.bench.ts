import { setTimeout } from "node:timers/promises";
import { getStableCenter, launchPhone, type PhoneInBrowser } from "../e2e/PhoneInBrowser";
import keyboardInGerman from "../src/locales/keyboard/de.json";
import keyboardInSwedish from "../src/locales/keyboard/sv.json";
import mainInGerman from "../src/locales/main/de.json";
import mainInSwedish from "../src/locales/main/sv.json";
import { getRepetitionCount, printResult, summarizeTimes } from "./report";

const ROUNDS = getRepetitionCount(10);
/** For each tab, a string on its page, to detect when the tab is open. */
const TEXT_ON_TAB_PAGE = {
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

/**
 * Measures how quickly the main app responds when the user opens a tab, searches for a language or
 * changes the language.
 */
export default async function benchmarkMainInteractions(): Promise<void> {
  const phone = await launchPhone();
  const findText = (text: string) => phone.mainApp.getByText(text, { exact: true }).last();
  const tapText = async (text: string) => phone.tap(await getStableCenter(findText(text)));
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
    await findText(TEXT_ON_TAB_PAGE.Home).waitFor();
    for (const kind of ["first", "again"] as const) {
      for (const [name, text] of Object.entries(TEXT_ON_TAB_PAGE)) {
        await setTimeout(300);
        const elapsed = measureUntilVisible(phone, "main", "pointerdown", text);
        await tapText(name);
        // The app starts on Home, so opening this tab is never its first visit.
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
      // Each letter narrows down the list of languages. The measurement ends when the list changes.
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
    await tapText(name);
    times.main.push(await mainElapsed);
    times.keyboard.push(await keyboardElapsed);
    await field.waitFor({ state: "detached" });
  }

  const formatTimes = (times: number[]) => {
    const { median, p95 } = summarizeTimes(times);
    return `${median.toFixed(0)} ms, p95 ${p95.toFixed(0)} ms`;
  };
  printResult("opening a tab for the first time", formatTimes(times.first), "100 ms");
  printResult("opening a tab again", formatTimes(times.again), "one frame");
  printResult("filtering the languages after a letter", formatTimes(times.search), "50 ms");
  printResult("changing the main app's language", formatTimes(times.main), "300 ms");
  printResult("changing the visible keyboard's language", formatTimes(times.keyboard), "300 ms");
  await phone.close();
}

/**
 * Measures the time from an event in the main app until `text` is visible in the app in `frame`.
 * Without `text`, the measurement ends when any text in that app changes.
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
      if (!main || !watchedWindow) throw new Error("The app isn't running.");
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
