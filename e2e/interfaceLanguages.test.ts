import { expect, it } from "vitest";
import { createKeyboardSettings } from "../phone/process/createKeyboardSettings";
import type { RootRouteName } from "../src/apps/main/shell/navigation/RootStackParams";
import { INTERFACE_LANGUAGE_TAGS } from "../src/i18n/interfaceLanguages";
import { ONBOARDING_STEP_MAP } from "../src/keyboard-engine/onboardingSteps";
import keyboardInGerman from "../src/locales/keyboard/de.json";
import keyboardInHebrew from "../src/locales/keyboard/he.json";
import keyboardInMalayalam from "../src/locales/keyboard/ml.json";
import keyboardInSwahili from "../src/locales/keyboard/sw.json";
import mainInFrench from "../src/locales/main/fr.json";
import mainInHebrew from "../src/locales/main/he.json";
import { fillHistory } from "./fillHistory";
import { findLayoutProblems } from "./findLayoutProblems";
import { openPhone } from "./openPhone";
import { getStableCenter, type PhoneInBrowser } from "./PhoneInBrowser";
import { TEST_PAGES_BUILD_FOLDER } from "./testPages/build";

const SMALL_SCREEN_SETTINGS = { screen: { width: 320, height: 640, scale: 2 } };

/** Stores the interface language and optional other values, then restarts both apps. */
async function setInterfaceLanguage(
  phone: PhoneInBrowser,
  language: string,
  otherValues = {},
): Promise<void> {
  // Wait until the main app has stored its values at startup. Otherwise, it could overwrite the
  // test's values.
  await expect
    .poll(() => phone.page.evaluate(() => JSON.stringify(window.phone.log())))
    .toContain("onAppOnboardingStateUpdate");
  await phone.page.evaluate(
    async (values) => {
      for (const [key, value] of Object.entries(values)) await window.phone.storage.set(key, value);
      await window.phone.restart("main");
      await window.phone.restart("keyboard");
    },
    { interfaceLanguageTags: [language], ...otherValues },
  );
}

async function getUserId(phone: PhoneInBrowser): Promise<string> {
  const user = await phone.page.evaluate(() => window.phone.storage.get("userInfo"));
  return (user as { user_id: string }).user_id;
}

it("shrinks the font of a long title in the keyboard until the whole title is visible", async () => {
  const phone = await openPhone(SMALL_SCREEN_SETTINGS);
  await setInterfaceLanguage(phone, "sw", { appOnboardingState: {} });
  await phone.openNote();
  const title = phone.keyboard.getByText(keyboardInSwahili.keyboard_onboarding__intro_guide__title);
  const getHiddenHeight = () =>
    title.evaluate((element) => element.scrollHeight - element.clientHeight);
  await expect.poll(getHiddenHeight).toBeLessThanOrEqual(1);
});

it("the terms of service notice on the welcome screen fits on two lines in French", async () => {
  const phone = await openPhone(SMALL_SCREEN_SETTINGS, { asNew: true });
  await setInterfaceLanguage(phone, "fr");
  await phone.page.evaluate(() => window.phone.show("main"));
  const sentence = phone.mainApp.getByText(mainInFrench.login__terms_link).locator("..");
  const countLines = () =>
    sentence.evaluate((element: HTMLElement) =>
      Math.round(element.offsetHeight / Number.parseFloat(getComputedStyle(element).lineHeight)),
    );
  await expect.poll(countLines).toBe(2);
});

it('a long translation of "words per minute" doesn\'t shrink the number next to it', async () => {
  const phone = await openPhone(SMALL_SCREEN_SETTINGS);
  const usage = { total_words: 90, total_audio_seconds: 38, mins_saved: 1, avg_wpm: 142 };
  phone.server.accounts.setUsage(await getUserId(phone), usage);
  await setInterfaceLanguage(phone, "lt");
  await phone.page.evaluate(() => window.phone.show("main"));
  const wordsPerMinute = phone.mainApp.getByText("142", { exact: true });
  await expect.poll(() => wordsPerMinute.evaluate((element) => element.currentCSSZoom)).toBe(1);
});

it("doesn't truncate the name of the target language while a translation is being dictated", async () => {
  const phone = await openPhone(SMALL_SCREEN_SETTINGS);
  const user = await phone.page.evaluate(() => window.phone.storage.get("userInfo"));
  const translation_settings = { target_languages: ["zh-CN"] };
  await setInterfaceLanguage(phone, "de", { userInfo: { ...Object(user), translation_settings } });
  await phone.openNote();
  const voiceButtonCenter = await phone.getKeyCenter(
    keyboardInGerman.voice_dictation__speak_title__tap_to_speak,
  );
  await phone.touchDown(voiceButtonCenter);
  await phone.keyboard
    .getByText(keyboardInGerman.voice_dictation__select_mode__release_to_cancel)
    .waitFor();
  await phone.touchMove({ x: voiceButtonCenter.x + 100, y: voiceButtonCenter.y - 80 });
  await phone.touchUp();
  const languageName = keyboardInGerman["language__language_name__zh-CN"];
  const badge = phone.keyboard.getByText(languageName);
  const getHiddenHeight = () =>
    badge.evaluate((element) => element.scrollHeight - element.clientHeight);
  await expect.poll(getHiddenHeight).toBeLessThanOrEqual(1);
});

it("the curved labels of the dictation modes fit on the keyboard in languages with wide letters", async () => {
  const phone = await openPhone(SMALL_SCREEN_SETTINGS);
  await setInterfaceLanguage(phone, "ml");
  await phone.openNote();
  await phone.touchDown(
    await phone.getKeyCenter(keyboardInMalayalam.voice_dictation__speak_title__tap_to_speak),
  );
  const modeNames = phone.keyboard.locator("svg text");
  await expect.poll(() => modeNames.count()).toBeGreaterThan(1);
  const keyboardBounds = await phone.page.locator(".keyboard").boundingBox();
  for (const modeName of await modeNames.all()) {
    const nameBounds = await modeName.boundingBox();
    if (!keyboardBounds || !nameBounds)
      throw new Error("The keyboard or the name of a mode is not visible.");
    expect(nameBounds.x).toBeGreaterThan(keyboardBounds.x);
    expect(nameBounds.x + nameBounds.width).toBeLessThan(keyboardBounds.x + keyboardBounds.width);
  }
});

it("doesn't break words across lines in a notice or its button", async () => {
  const phone = await openPhone(SMALL_SCREEN_SETTINGS);
  const title = keyboardInMalayalam.messages__error__translation_language_not_set;
  const text = keyboardInMalayalam.messages__error__open_settings_button;
  const behavior = { closable: false };
  const android = { display: { title }, behavior, actions: { primary: { text } } };
  await setInterfaceLanguage(phone, "ml", { importantNotification: { type: "info", android } });
  await phone.openNote();
  const notice = phone.keyboard.getByRole("alert");
  await expect.poll(() => notice.evaluate(findLayoutProblems)).toEqual([]);
});

it("right-aligns a Hebrew sentence that begins with a Latin name", async () => {
  const phone = await openPhone(SMALL_SCREEN_SETTINGS);
  await fillHistory(phone, [{ refined_text: "שלום לכולם", created_at: Date.now() }]);
  await setInterfaceLanguage(phone, "he");
  await phone.page.evaluate(() => window.phone.open("talvoran://main/dictionary"));
  const sentence = phone.mainApp.getByText(mainInHebrew.dictionary__empty__description);
  const distances = await sentence.evaluate((element) => {
    const textNodes = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
    while (!textNodes.nextNode()?.nodeValue?.startsWith("Talvoran"));
    const nameRange = document.createRange();
    nameRange.setStart(textNodes.currentNode, 0);
    nameRange.setEnd(textNodes.currentNode, "Talvoran".length);
    const [nameBounds, sentenceBounds] = [
      nameRange.getBoundingClientRect(),
      element.getBoundingClientRect(),
    ];
    return {
      left: nameBounds.left - sentenceBounds.left,
      right: sentenceBounds.right - nameBounds.right,
    };
  });
  expect(distances.right).toBeLessThan(distances.left);

  // The layout isn't mirrored in Hebrew, so this caption stays left-aligned, next to its icon.
  await phone.page.evaluate(() => window.phone.open("talvoran://main/history"));
  const caption = phone.mainApp.getByText(mainInHebrew.history__header__privacy_title);
  const leftMargin = await caption.evaluate((element) => {
    const textRange = document.createRange();
    textRange.selectNodeContents(element);
    return textRange.getBoundingClientRect().left - element.getBoundingClientRect().left;
  });
  expect(leftMargin).toBeLessThan(1);

  // A Hebrew transcript must be right-aligned, as in a text field.
  const transcript = phone.mainApp.getByText("שלום לכולם");
  const transcriptRightMargin = await transcript.evaluate((element) => {
    const textRange = document.createRange();
    textRange.selectNodeContents(element);
    return element.getBoundingClientRect().right - textRange.getBoundingClientRect().right;
  });
  expect(transcriptRightMargin).toBeLessThan(1);

  // The selected Hebrew text must be right-aligned, as in the note itself.
  await phone.openNote("שלום לכולם", 0, 10);
  await phone.tap(
    await phone.getKeyCenter(keyboardInHebrew.voice_rewrite__rewrite_title__speak_to_edit),
  );
  const selectedText = phone.keyboard.getByText("שלום לכולם").last();
  const rightMargin = await selectedText.evaluate((element) => {
    const line = element.parentElement as Element;
    return line.getBoundingClientRect().right - element.getBoundingClientRect().right;
  });
  expect(rightMargin).toBeLessThan(1);
});

it("mirrors the permission guide's arrows in right-to-left languages (Hebrew)", async () => {
  const phone = await openPhone({
    ...SMALL_SCREEN_SETTINGS,
    permissions: { microphone: "blocked" },
  });
  await setInterfaceLanguage(phone, "he");
  await phone.page.evaluate(() => window.phone.show("main"));
  const allowLabel = mainInHebrew.permission_access__android_allow_microphone__cta_button;
  await phone.tap(await getStableCenter(phone.mainApp.getByText(allowLabel)));
  const helpLabel = mainInHebrew.permission_access__step__having_trouble;
  await phone.tap(await getStableCenter(phone.mainApp.getByText(helpLabel)));
  const step = phone.mainApp.getByText(
    mainInHebrew.permission_access__allow_microphone__help_step3,
  );
  const arrow = step.locator("path").first();
  const horizontalScale = await arrow.evaluate((path: SVGPathElement) => path.getScreenCTM()?.a);
  expect(horizontalScale).toBeLessThan(0);
});

/** Languages with the longest words, or with the widest or tallest letters. */
const LONG_TEXT_LANGUAGES = [
  "ar-SA",
  "bn",
  "de",
  "fa",
  "hu",
  "kn",
  "lv",
  "ml",
  "pl",
  "ro",
  "ta",
  "te",
] as const;
const TESTED_LANGUAGES = process.env.TEST_ALL_LANGUAGES
  ? INTERFACE_LANGUAGE_TAGS
  : LONG_TEXT_LANGUAGES;

type TestedPage = {
  name: RootRouteName;
  screen?: string;
  step?: number;
  hasNoTargetLanguage?: boolean;
};

const ONBOARDING_PAGES: TestedPage[] = [
  ...Object.values(ONBOARDING_STEP_MAP).map((step) => ({ name: "Onboarding" as const, step })),
  // The same step for new users without a target language.
  {
    name: "Onboarding",
    step: ONBOARDING_STEP_MAP.SET_TRANSLATE_LANGUAGE,
    hasNoTargetLanguage: true,
  },
];

/**
 * In the build with the test pages, the route `JumpGuide` opens the settings, and `SwipeBack` opens
 * the account settings. Test pages replace their usual routes.
 */
const MAIN_APP_PAGES: TestedPage[] = [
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
  ...ONBOARDING_PAGES,
];

/** Displays the current screen in each tested language, and returns all layout problems. */
async function findProblemsInAllLanguages(phone: PhoneInBrowser): Promise<string[]> {
  const appBody = phone.mainApp.locator("body");
  const problems: string[] = [];
  for (const language of TESTED_LANGUAGES) {
    await appBody.evaluate(
      (_, language) => window.testApi.changeInterfaceLanguageTag(language),
      language,
    );
    const findProblems = () => appBody.evaluate(findLayoutProblems);
    // Poll for up to a second, because long text shrinks only after it has been rendered.
    await expect
      .poll(findProblems, { timeout: 1000 })
      .toEqual([])
      .catch(() => {});
    for (const problem of await findProblems()) problems.push(`${language}: ${problem}`);
  }
  return problems;
}

it("the labels of swipe actions fit on their buttons in every language", {
  timeout: 200_000,
}, async () => {
  const phone = await openPhone(SMALL_SCREEN_SETTINGS, { webBuildFolder: TEST_PAGES_BUILD_FOLDER });
  phone.server.accounts.addWord(await getUserId(phone), "Quokka");
  await fillHistory(phone, [{ created_at: Date.now(), refined_text: "Yes." }]);
  for (const [page, row] of [
    ["dictionary", "Quokka"],
    ["history", "Yes."],
  ] as const) {
    await phone.page.evaluate((page) => window.phone.open(`talvoran://main/${page}`), page);
    await phone.drag(await getStableCenter(phone.mainApp.getByText(row)), { x: -200, y: 0 });
    expect(await findProblemsInAllLanguages(phone)).toEqual([]);
  }
});

it.each([360, 400])(
  "region names in the language list are either all next to or all below the language names (screen width %i pt)",
  async (width) => {
    const phone = await openPhone(
      { screen: { width } },
      { webBuildFolder: TEST_PAGES_BUILD_FOLDER },
    );
    // Reload the apps, because they read the screen size only at startup.
    await phone.page.reload();
    await phone.page.evaluate(() => window.phone.ready);
    await phone.page.evaluate(() => window.phone.show("main"));
    const app = phone.mainApp.locator("body");
    await app.evaluate(() => window.testApi.waitForMainPage());
    await app.evaluate(() => window.testApi.navigationRef.navigate("OutputLanguage"));
    const rows = phone.mainApp.getByRole("button").filter({ hasText: /\(/ });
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
    expect(await findProblemsInAllLanguages(phone)).toEqual([]);
  },
);

it.each([
  { width: 320, pages: MAIN_APP_PAGES },
  // Text is larger at this width than at 320 points, but the keyboard leaves no more space for it.
  { width: 360, pages: ONBOARDING_PAGES },
])(
  "all texts fit on the screen in every language (screen width $width pt)",
  { timeout: 600_000 },
  async (testCase) => {
    const screen = { ...SMALL_SCREEN_SETTINGS.screen, width: testCase.width };
    const phone = await openPhone({ screen }, { webBuildFolder: TEST_PAGES_BUILD_FOLDER });
    const now = Date.now();
    await fillHistory(phone, [
      { created_at: now, status: "error", audio_local_path: "/recording.ogg" },
      { created_at: now - 1e10, status: "dismissed", audio_local_path: "/recording.ogg" },
    ]);
    // Use an input method with a very long name.
    const chineseKeyboard = createKeyboardSettings(["zh-CN:pinyin_full"]);
    phone.server.accounts.setKeyboardSettings(await getUserId(phone), chineseKeyboard);
    // Reload the apps, because they read the screen size only at startup.
    await phone.page.reload();
    await phone.page.evaluate(() => window.phone.ready);
    await phone.page.evaluate(() => window.phone.show("main"));
    const appBody = phone.mainApp.locator("body");
    await appBody.evaluate(() => window.testApi.waitForMainPage());
    const problems: string[] = [];
    for (const page of testCase.pages) {
      await appBody.evaluate(async (_, { name, screen, step, hasNoTargetLanguage }) => {
        const { navigationRef, updateAppSettings, useUserInfoState } = window.testApi;
        if (hasNoTargetLanguage) useUserInfoState.setState({ translation_settings: undefined });
        if (step) await updateAppSettings({ currentOnboardingStep: step, hasActiveKeyboard: true });
        navigationRef.resetRoot({ routes: [{ name, params: screen ? { screen } : undefined }] });
      }, page);
      // Give the screen time to load its data from storage or the server.
      await phone.page.waitForTimeout(500);
      const pageName = `${page.name} ${page.screen ?? page.step ?? ""}`;
      for (const problem of await findProblemsInAllLanguages(phone))
        problems.push(`${pageName}, ${problem}`);
    }
    expect(problems).toEqual([]);
  },
);
