import { expect, test } from "vitest";
import { openSignedInPhone } from "../../../../../phone/testing/openSignedInPhone";
import { i18n } from "../../../../i18n/i18n";
import { OnboardingSampleKeyEnum, onboardingSampleService } from "./onboardingSample";

const { DICTATE, TRANSLATE } = OnboardingSampleKeyEnum;
const DEFAULT_SAMPLE = /^Hi Nora, here's my shopping list/;

test.each([
  ["nothing from the server", "de", DICTATE, null, DEFAULT_SAMPLE],
  ["a translation", "de", TRANSLATE, null, /^Gleich da$/],
  ["the language itself", "de", DICTATE, { de: { [DICTATE]: "Hallo" } }, /^Hallo$/],
  ["the tag written otherwise", "zh-CN", DICTATE, { zh_CN: { [DICTATE]: "你好" } }, /^你好$/],
  ["no language beside it", "pt-BR", DICTATE, { pt: { [DICTATE]: "Olá" } }, DEFAULT_SAMPLE],
  ["English before a translation", "de", TRANSLATE, { en: { [TRANSLATE]: "Soon" } }, /^Soon$/],
  ["an empty text", "de", DICTATE, { de: { [DICTATE]: "" }, en: {} }, DEFAULT_SAMPLE],
])("a sample: %s", async (_, language, key, config, expected) => {
  const resources = { de: { translation: { [TRANSLATE]: "Gleich da" } } };
  await i18n.init({ lng: language, resources, initAsync: false });
  expect(onboardingSampleService.getSampleText(key, language, config as never)).toMatch(expected);
});

test("the server's sentences stay until it sends others that can be read", async () => {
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
