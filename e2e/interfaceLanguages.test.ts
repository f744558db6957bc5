import { expect, it } from "vitest";
import { keyboardsOf } from "../phone/process/keyboardsOf";
import type { RootRoute } from "../src/apps/main/shell/navigation/RootStackParams";
import { INTERFACE_LANGUAGE_TAGS } from "../src/i18n/interfaceLanguages";
import { ONBOARDING_STEP_MAP } from "../src/keyboard-engine/onboardingSteps";
import keyboardInGerman from "../src/locales/keyboard/de.json";
import keyboardInHebrew from "../src/locales/keyboard/he.json";
import keyboardInMalayalam from "../src/locales/keyboard/ml.json";
import keyboardInSwahili from "../src/locales/keyboard/sw.json";
import mainInFrench from "../src/locales/main/fr.json";
import mainInHebrew from "../src/locales/main/he.json";
import { CONTACT_SHEET_FOLDER } from "./contactSheet/build";
import { fillHistory } from "./fillHistory";
import { findLayoutProblems } from "./findLayoutProblems";
import { getStableCenter, type PhoneInBrowser } from "./PhoneInBrowser";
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

async function readUserId(phone: PhoneInBrowser): Promise<string> {
  const user = await phone.page.evaluate(() => window.phone.storage.get("userInfo"));
  return (user as { user_id: string }).user_id;
}

it("shrinks a long title until it is whole", async () => {
  const phone = await openPhone(SMALLEST);
  await speak(phone, "sw", { appOnboardingState: {} });
  await phone.write();
  const title = phone.keyboard.getByText(keyboardInSwahili.keyboard_onboarding__intro_guide__title);
  const cut = () => title.evaluate((drawn) => drawn.scrollHeight - drawn.clientHeight);
  await expect.poll(cut).toBeLessThanOrEqual(1);
});

it("breaks the sentence about the terms only where it says so", async () => {
  const phone = await openPhone(SMALLEST, { asNew: true });
  await speak(phone, "fr");
  await phone.page.evaluate(() => window.phone.show("main"));
  const sentence = phone.main.getByText(mainInFrench.login__terms_link).locator("..");
  const lines = () =>
    sentence.evaluate((drawn: HTMLElement) =>
      Math.round(drawn.offsetHeight / Number.parseFloat(getComputedStyle(drawn).lineHeight)),
    );
  await expect.poll(lines).toBe(2);
});

it("keeps the size of a figure whose unit is a sentence", async () => {
  const phone = await openPhone(SMALLEST);
  const usage = { total_words: 90, total_audio_seconds: 38, mins_saved: 1, avg_wpm: 142 };
  phone.server.accounts.setUsage(await readUserId(phone), usage);
  await speak(phone, "lt");
  await phone.page.evaluate(() => window.phone.show("main"));
  const figure = phone.main.getByText("142", { exact: true });
  await expect.poll(() => figure.evaluate((drawn) => drawn.currentCSSZoom)).toBe(1);
});

it("names a long language whole while speech is translated to it", async () => {
  const phone = await openPhone(SMALLEST);
  const user = await phone.page.evaluate(() => window.phone.storage.get("userInfo"));
  const translation_settings = { target_languages: ["zh-CN"] };
  await speak(phone, "de", { userInfo: { ...Object(user), translation_settings } });
  await phone.write();
  const button = await phone.key(keyboardInGerman.voice_dictation__speak_title__tap_to_speak);
  await phone.press(button);
  await phone.keyboard
    .getByText(keyboardInGerman.voice_dictation__select_mode__release_to_cancel)
    .waitFor();
  await phone.slide({ x: button.x + 100, y: button.y - 80 });
  await phone.lift();
  const name = keyboardInGerman["language__language_name__zh-CN"];
  const badge = phone.keyboard.getByText(name);
  const cut = () => badge.evaluate((drawn) => drawn.scrollHeight - drawn.clientHeight);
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

it("breaks no word of a notice, nor of its button", async () => {
  const phone = await openPhone(SMALLEST);
  const title = keyboardInMalayalam.messages__error__translation_language_not_set;
  const text = keyboardInMalayalam.messages__error__open_settings_button;
  const behavior = { closable: false };
  const android = { display: { title }, behavior, actions: { primary: { text } } };
  await speak(phone, "ml", { importantNotification: { type: "info", android } });
  await phone.write();
  const notice = phone.keyboard.getByRole("alert");
  await expect.poll(() => notice.evaluate(findLayoutProblems)).toEqual([]);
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

  // The layout is not mirrored, so a caption stands at the left, beside its icon.
  await phone.page.evaluate(() => window.phone.open("talvoran://main/history"));
  const caption = phone.main.getByText(mainInHebrew.history__header__privacy_title);
  const fromTheLeft = await caption.evaluate((drawn) => {
    const words = document.createRange();
    words.selectNodeContents(drawn);
    return words.getBoundingClientRect().left - drawn.getBoundingClientRect().left;
  });
  expect(fromTheLeft).toBeLessThan(1);

  // What somebody has written themselves stands as it does in their field.
  await phone.write("שלום לכולם", 0, 10);
  await phone.tap(await phone.key(keyboardInHebrew.voice_rewrite__rewrite_title__speak_to_edit));
  const own = phone.keyboard.getByText("שלום לכולם").last();
  const fromTheRight = await own.evaluate((drawn) => {
    const line = drawn.parentElement as Element;
    return line.getBoundingClientRect().right - drawn.getBoundingClientRect().right;
  });
  expect(fromTheRight).toBeLessThan(1);
});

it("leads from one of the system's pages to the next as Hebrew is read", async () => {
  const phone = await openPhone({ ...SMALLEST, permissions: { microphone: "blocked" } });
  await speak(phone, "he");
  await phone.page.evaluate(() => window.phone.show("main"));
  const allow = mainInHebrew.permission_access__android_allow_microphone__cta_button;
  await phone.tap(await getStableCenter(phone.main.getByText(allow)));
  const help = mainInHebrew.permission_access__step__having_trouble;
  await phone.tap(await getStableCenter(phone.main.getByText(help)));
  const step = phone.main.getByText(mainInHebrew.permission_access__allow_microphone__help_step3);
  const arrow = step.locator("path").first();
  const toTheRight = await arrow.evaluate((drawn: SVGPathElement) => drawn.getScreenCTM()?.a);
  expect(toTheRight).toBeLessThan(0);
});

/** Their words are the longest, or their letters the widest and highest. */
const WIDEST = ["ar-SA", "bn", "de", "fa", "hu", "kn", "lv", "ml", "pl", "ro", "ta", "te"] as const;
const LANGUAGES = process.env.ALL_LANGUAGES ? INTERFACE_LANGUAGE_TAGS : WIDEST;

type Page = { name: RootRoute; screen?: string; step?: number; hasNoTarget?: boolean };

const STEPS: Page[] = [
  ...Object.values(ONBOARDING_STEP_MAP).map((step) => ({ name: "Onboarding" as const, step })),
  // Newcomers have chosen no language to translate to.
  { name: "Onboarding", step: ONBOARDING_STEP_MAP.SET_TRANSLATE_LANGUAGE, hasNoTarget: true },
];

/** The settings and the account stand where the other platform has its guides. */
const PAGES: Page[] = [
  { name: "Main", screen: "Home" },
  { name: "Main", screen: "History" },
  { name: "Main", screen: "Dictionary" },
  { name: "Main", screen: "Account" },
  { name: "OutputLanguage" },
  { name: "KeyboardSettings" },
  { name: "JumpGuide" },
  { name: "SwipeBack" },
  { name: "Login" },
  { name: "Logout" },
  { name: "Survey" },
  { name: "UpgradeIntro" },
  ...STEPS,
];

/** What is crowded on the page in front, in any of the languages. */
async function readInAll(phone: PhoneInBrowser): Promise<string[]> {
  const app = phone.main.locator("body");
  const found: string[] = [];
  for (const language of LANGUAGES) {
    await app.evaluate((_, language) => window.app.changeInterfaceLanguageTag(language), language);
    const look = () => app.evaluate(findLayoutProblems);
    // Long texts shrink a little later.
    await expect
      .poll(look, { timeout: 1000 })
      .toEqual([])
      .catch(() => {});
    for (const text of await look()) found.push(`${language}: ${text}`);
  }
  return found;
}

it("has room for the words behind a row", { timeout: 200_000 }, async () => {
  const phone = await openPhone(SMALLEST, { webFolder: CONTACT_SHEET_FOLDER });
  phone.server.accounts.addWord(await readUserId(phone), "Quokka");
  await fillHistory(phone, [{ created_at: Date.now(), refined_text: "Yes." }]);
  for (const [page, row] of [
    ["dictionary", "Quokka"],
    ["history", "Yes."],
  ] as const) {
    await phone.page.evaluate((page) => window.phone.open(`talvoran://main/${page}`), page);
    await phone.pull(await getStableCenter(phone.main.getByText(row)), { x: -200, y: 0 });
    expect(await readInAll(phone)).toEqual([]);
  }
});

it.each([360, 400])(
  "shows all language variants in the same place, %i points wide",
  async (width) => {
    const phone = await openPhone({ screen: { width } }, { webFolder: CONTACT_SHEET_FOLDER });
    // The apps read the screen's size when they start.
    await phone.page.reload();
    await phone.page.evaluate(() => window.phone.ready);
    await phone.page.evaluate(() => window.phone.show("main"));
    const app = phone.main.locator("body");
    await app.evaluate(() => window.app.started());
    await app.evaluate(() => window.app.navigationRef.navigate("OutputLanguage"));
    const rows = phone.main.getByRole("button").filter({ hasText: /\(/ });
    await expect.poll(() => rows.count()).toBe(5);
    const places = await rows.evaluateAll((drawn) =>
      drawn.map((row) => {
        const [name, variant] = [...row.querySelectorAll("[dir=auto]")].map((text) =>
          text.getBoundingClientRect(),
        );
        return name && variant && name.right < variant.left ? "beside" : "below";
      }),
    );
    expect(new Set(places).size).toBe(1);
    expect(await readInAll(phone)).toEqual([]);
  },
);

it.each([
  { width: 320, pages: PAGES },
  // Its letters are larger, and the keyboard leaves them no more room.
  { width: 360, pages: STEPS },
])("has room for every text on a phone $width points wide", { timeout: 600_000 }, async (given) => {
  const screen = { ...SMALLEST.screen, width: given.width };
  const phone = await openPhone({ screen }, { webFolder: CONTACT_SHEET_FOLDER });
  const now = Date.now();
  await fillHistory(phone, [
    { created_at: now, status: "error", audio_local_path: "/recording.ogg" },
    { created_at: now - 1e10, status: "dismissed", audio_local_path: "/recording.ogg" },
  ]);
  // Its name is the longest.
  const chinese = keyboardsOf(["zh-CN:pinyin_full"]);
  phone.server.accounts.setKeyboardSettings(await readUserId(phone), chinese);
  // The apps read the screen's size when they start.
  await phone.page.reload();
  await phone.page.evaluate(() => window.phone.ready);
  await phone.page.evaluate(() => window.phone.show("main"));
  const app = phone.main.locator("body");
  await app.evaluate(() => window.app.started());
  const found: string[] = [];
  for (const page of given.pages) {
    await app.evaluate(async (_, { name, screen, step, hasNoTarget }) => {
      const { navigationRef, updateAppSettings, useUserInfoState } = window.app;
      if (hasNoTarget) useUserInfoState.setState({ translation_settings: undefined });
      if (step) await updateAppSettings({ currentOnboardingStep: step, hasActiveKeyboard: true });
      navigationRef.resetRoot({ routes: [{ name, params: screen ? { screen } : undefined }] });
    }, page);
    // What a page shows may come from the phone or the server.
    await phone.page.waitForTimeout(500);
    const place = `${page.name} ${page.screen ?? page.step ?? ""}`;
    for (const text of await readInAll(phone)) found.push(`${place}, ${text}`);
  }
  expect(found).toEqual([]);
});
