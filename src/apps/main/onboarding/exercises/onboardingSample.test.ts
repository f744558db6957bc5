import { expect, test } from "vitest";
import { openSignedInPhone } from "../../../../../phone/testing/openSignedInPhone";
import { i18n } from "../../../../i18n/i18n";
import { OnboardingSampleKeyEnum, onboardingSampleService } from "./onboardingSample";

const { DICTATE, TRANSLATE } = OnboardingSampleKeyEnum;
const DEFAULT_SAMPLE = /^Hi Nora, here's my shopping list/;

test.each([
  [
    "the default if there is neither a text from the server nor a translation",
    "de",
    DICTATE,
    null,
    DEFAULT_SAMPLE,
  ],
  ["the translation if the server hasn't sent a text", "de", TRANSLATE, null, /^Gleich da$/],
  [
    "the server's text in the app's language",
    "de",
    DICTATE,
    { de: { [DICTATE]: "Hallo" } },
    /^Hallo$/,
  ],
  [
    "the server's text for zh_CN if the language is zh-CN",
    "zh-CN",
    DICTATE,
    { zh_CN: { [DICTATE]: "你好" } },
    /^你好$/,
  ],
  [
    "the default if the language is pt-BR, but the server has sent only a text for pt",
    "pt-BR",
    DICTATE,
    { pt: { [DICTATE]: "Olá" } },
    DEFAULT_SAMPLE,
  ],
  [
    "the server's English text, even if a translation exists",
    "de",
    TRANSLATE,
    { en: { [TRANSLATE]: "Soon" } },
    /^Soon$/,
  ],
  [
    "the default if the server's text is empty",
    "de",
    DICTATE,
    { de: { [DICTATE]: "" }, en: {} },
    DEFAULT_SAMPLE,
  ],
])(
  "the sample text of an onboarding exercise is %s",
  async (_, language, key, config, expected) => {
    const resources = { de: { translation: { [TRANSLATE]: "Gleich da" } } };
    await i18n.init({ lng: language, resources, initAsync: false });
    expect(onboardingSampleService.getSampleText(key, language, config as never)).toMatch(expected);
  },
);

test("keeps the last valid onboarding sample texts if the server sends invalid ones", async () => {
  const { phone, server } = await openSignedInPhone();
  const startApp = () => phone.loadInApp("main", () => import("./onboardingSample"));
  const { onboardingSampleActions, useOnboardingSampleState } = await startApp();
  const validTexts = { de: { [DICTATE]: "Hallo" } };
  for (const texts of [{ en: { [DICTATE]: "Hi" } }, validTexts, "no texts"]) {
    server.control.onboardingTexts = texts as typeof validTexts;
    await onboardingSampleActions.refreshOnboardingSample();
  }
  expect(useOnboardingSampleState.getState()).toEqual(validTexts);
  const restartedApp = await startApp();
  expect(await restartedApp.onboardingSampleActions.loadOnboardingSample()).toEqual(validTexts);
});
