import { setTimeout } from "node:timers/promises";
import { getStableCenter, type PhoneInBrowser, startPhone } from "../e2e/PhoneInBrowser";
import keyboardInGerman from "../src/locales/keyboard/de.json";
import keyboardInSwedish from "../src/locales/keyboard/sv.json";
import mainInGerman from "../src/locales/main/de.json";
import mainInSwedish from "../src/locales/main/sv.json";
import { goal, rounds, summary } from "./report";

const TIMES = rounds(10);
/** Each with a text that only its page has. */
const TABS = {
  History: "Keep history",
  Dictionary: "Manually-added",
  Account: "Help center",
  Home: "Words dictated",
};
const SEARCH = "jap";
const LANGUAGES = [
  { name: "Deutsch", main: mainInGerman, keyboard: keyboardInGerman },
  { name: "svenska", main: mainInSwedish, keyboard: keyboardInSwedish },
];

/** How soon the main app shows what was asked for: a tab, a search, another language. */
export default async function mainChoices(): Promise<void> {
  const phone = await startPhone();
  const seen = (text: string) => phone.main.getByText(text, { exact: true }).last();
  const tap = async (text: string) => phone.tap(await getStableCenter(seen(text)));
  const times = {
    first: [] as number[],
    again: [] as number[],
    search: [] as number[],
    main: [] as number[],
    keyboard: [] as number[],
  };

  await phone.page.evaluate(() => window.phone.show("main"));
  for (let time = 0; time < TIMES; time++) {
    await phone.page.evaluate(() => window.phone.restart("main"));
    await seen(TABS.Home).waitFor();
    for (const kind of ["first", "again"] as const) {
      for (const [name, text] of Object.entries(TABS)) {
        await setTimeout(300);
        const shown = timeUntil(phone, "main", "pointerdown", text);
        await tap(name);
        // Home has been there from the start.
        times[name === "Home" ? "again" : kind].push(await shown);
      }
    }
  }

  const field = phone.main.locator("input").last();
  for (let time = 0; time < TIMES; time++) {
    await phone.page.evaluate(() => window.phone.open("talvoran://translation-language"));
    await phone.tap(await getStableCenter(field));
    await phone.settled(".keyboard");
    for (let length = 1; length <= SEARCH.length; length++) {
      // Each letter leaves fewer of them.
      const narrowed = timeUntil(phone, "main", "input");
      await field.fill(SEARCH.slice(0, length));
      times.search.push(await narrowed);
    }
    await phone.page.evaluate(() => window.phone.back());
    await phone.page.evaluate(() => window.phone.back());

    const { name, main, keyboard } = LANGUAGES[time % 2] as (typeof LANGUAGES)[number];
    await phone.page.evaluate(() => window.phone.open("talvoran://interface-language"));
    await phone.tap(await getStableCenter(field));
    await phone.settled(".keyboard");
    await field.fill(name);
    const inMain = timeUntil(phone, "main", "pointerdown", main.interface_language__title);
    const { voice_dictation__speak_title__tap_to_speak: title } = keyboard;
    const inKeyboard = timeUntil(phone, "keyboard", "pointerdown", title);
    await tap(name);
    times.main.push(await inMain);
    times.keyboard.push(await inKeyboard);
    await field.waitFor({ state: "detached" });
  }

  const figure = (times: number[]) => {
    const { median, p95 } = summary(times);
    return `${median.toFixed(0)}, 95th ${p95.toFixed(0)} ms`;
  };
  goal("a tab opened for the first time is there after", figure(times.first), "100 ms");
  goal("one that was open before", figure(times.again), "one frame");
  goal("a letter narrows the languages within", figure(times.search), "50 ms");
  goal("the main app speaks another language after", figure(times.main), "300 ms");
  goal("the keyboard on screen does after", figure(times.keyboard), "300 ms");
  await phone.close();
}

/**
 * From an event in the main app until a text is in sight in one of the apps;
 * without a text, until the list of languages has changed.
 */
const timeUntil = (
  phone: PhoneInBrowser,
  frame: "main" | "keyboard",
  event: string,
  text?: string,
): Promise<number> =>
  phone.page.evaluate(
    ([frame, event, text]) => {
      const frames = window.frames as unknown as Record<string, Window & typeof globalThis>;
      const { main, [frame]: watched } = frames;
      if (!main || !watched) throw new Error("The app does not run.");
      const { document } = watched;
      const isInSight = () => {
        const path = `//*[text()="${text}"]`;
        const all = document.evaluate(path, document, null, XPathResult.ORDERED_NODE_SNAPSHOT_TYPE);
        for (let index = 0; index < all.snapshotLength; index++) {
          if ((all.snapshotItem(index) as Element).checkVisibility()) return true;
        }
        return false;
      };
      const before = document.body.textContent;
      const isThere = text ? isInSight : () => document.body.textContent !== before;
      return new Promise<number>((resolve) => {
        const begin = () => {
          const start = performance.now();
          const look = () => {
            if (isThere()) resolve(performance.now() - start);
            else requestAnimationFrame(look);
          };
          requestAnimationFrame(look);
        };
        main.addEventListener(event, begin, { capture: true, once: true });
      });
    },
    [frame, event, text] as const,
  );
