import { expect, it } from "vitest";
import keyboardInMalayalam from "../src/locales/keyboard/ml.json";
import keyboardInSwahili from "../src/locales/keyboard/sw.json";
import mainInHebrew from "../src/locales/main/he.json";
import { CONTACT_SHEET_FOLDER } from "./contactSheet/build";
import type { PhoneInBrowser } from "./PhoneInBrowser";
import { openPhone } from "./phone";

const SMALLEST = { screen: { width: 320, height: 640, scale: 2 } };

/** With what else the apps find stored when they start again. */
async function speak(phone: PhoneInBrowser, language: string, stored = {}): Promise<void> {
  // The main app tidies what is stored when it starts.
  await expect
    .poll(() => phone.page.evaluate(() => JSON.stringify(window.phone.log())))
    .toContain("onAppOnboardingStateUpdate");
  await phone.page.evaluate(
    async (stored) => {
      for (const [key, value] of Object.entries(stored)) await window.phone.storage.set(key, value);
      await window.phone.restart("main");
      await window.phone.restart("keyboard");
    },
    { interfaceLanguageTags: [language], ...stored },
  );
}

it("shrinks a long title until it is whole", async () => {
  const phone = await openPhone(SMALLEST);
  await speak(phone, "sw", { appOnboardingState: {} });
  await phone.write();
  const title = phone.keyboard.getByText(keyboardInSwahili.keyboard_onboarding__intro_guide__title);
  const cut = () => title.evaluate((drawn) => drawn.scrollHeight - drawn.clientHeight);
  await expect.poll(cut).toBeLessThanOrEqual(1);
});

it("keeps wide letters on their arc", async () => {
  const phone = await openPhone(SMALLEST);
  await speak(phone, "ml");
  await phone.write();
  await phone.press(
    await phone.key(keyboardInMalayalam.voice_dictation__speak_title__tap_to_speak),
  );
  const names = phone.keyboard.locator("svg text");
  await expect.poll(() => names.count()).toBeGreaterThan(1);
  const keyboard = await phone.page.locator(".keyboard").boundingBox();
  for (const name of await names.all()) {
    const drawn = await name.boundingBox();
    if (!keyboard || !drawn) throw new Error("Nothing is drawn.");
    expect(drawn.x).toBeGreaterThan(keyboard.x);
    expect(drawn.x + drawn.width).toBeLessThan(keyboard.x + keyboard.width);
  }
});

it("begins a Hebrew sentence at the right, also with a Latin name", async () => {
  const phone = await openPhone(SMALLEST);
  await speak(phone, "he");
  await phone.page.evaluate(() => window.phone.open("talvoran://main/dictionary"));
  const sentence = phone.main.getByText(mainInHebrew.dictionary__empty__description);
  const distances = await sentence.evaluate((drawn) => {
    const texts = document.createTreeWalker(drawn, NodeFilter.SHOW_TEXT);
    while (!texts.nextNode()?.nodeValue?.startsWith("Talvoran"));
    const name = document.createRange();
    name.setStart(texts.currentNode, 0);
    name.setEnd(texts.currentNode, "Talvoran".length);
    const [inner, outer] = [name.getBoundingClientRect(), drawn.getBoundingClientRect()];
    return { left: inner.left - outer.left, right: outer.right - inner.right };
  });
  expect(distances.right).toBeLessThan(distances.left);
});

it("keeps every text whole on the smallest phone", async () => {
  const phone = await openPhone(SMALLEST, { webFolder: CONTACT_SHEET_FOLDER });
  // The apps read the screen's size when they start.
  await phone.page.reload();
  await phone.page.evaluate(() => window.phone.ready);
  await phone.page.evaluate(() => window.phone.show("main"));
  const cut = await phone.main.locator("body").evaluate(async (body) => {
    const { navigationRef, changeInterfaceLanguageTag } = window.app;
    const isCut = (text: Element) => {
      const words = document.createRange();
      words.selectNodeContents(text);
      const excess = words.getBoundingClientRect().width - text.getBoundingClientRect().width;
      return excess > 0.1 || text.scrollHeight > text.clientHeight + 1;
    };
    const drawn = async () => {
      for (const _ of [1, 2, 3]) await new Promise(requestAnimationFrame);
    };
    while (navigationRef.getRootState()?.routes.at(-1)?.name !== "Main") await drawn();
    const found: string[] = [];
    for (const page of ["Main", "About", "OutputLanguage", "KeyboardSettings", "Login"] as const) {
      navigationRef.resetRoot({ routes: [{ name: page }] });
      for (const language of ["de", "el", "es", "hy", "ml", "ru", "ta", "uk"] as const) {
        await changeInterfaceLanguageTag(language);
        await drawn();
        for (const text of body.querySelectorAll("[dir=auto]")) {
          const hasEnd = getComputedStyle(text).textOverflow === "ellipsis";
          if (hasEnd && isCut(text)) found.push(`${page}, ${language}: ${text.textContent}`);
        }
      }
    }
    return found;
  });
  expect(cut).toEqual([]);
});
