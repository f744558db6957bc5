import fc from "fast-check";
import { expect } from "vitest";
import { fuzz } from "../../phone/testing/fuzz";
import { openSignedInPhone } from "../../phone/testing/openSignedInPhone";
import type { KeyboardAppEntry } from "../foundation/native/stored/KeyboardSettings";

type JsonPath = readonly string[];
type ResponseTransform = (path: string, body: unknown) => unknown;

/** Returns the server's response unchanged. */
const keepResponse: ResponseTransform = (_, body) => body;
let transformResponse = keepResponse;

const loadModules = async () => {
  const { fetch } = globalThis;
  // Wrap the simulator's `fetch` before importing the app's modules, because they read `fetch` when
  // they load.
  globalThis.fetch = async (input, options) => {
    const response = await fetch(input, options);
    const readBody = async () =>
      transformResponse(new URL(String(input)).pathname, await response.json());
    return new Proxy(response, {
      get(target, name) {
        if (name === "text") return async () => String(JSON.stringify(await readBody()));
        const value = Reflect.get(target, name, target);
        return typeof value === "function" ? value.bind(target) : value;
      },
    });
  };
  const { initI18n } = await import("../i18n/initI18n");
  const { MAIN_LOCALE_FILES_MAP } = await import("../locales/main/localeFilesMap");
  initI18n(MAIN_LOCALE_FILES_MAP, "main");
  return {
    ...(await import("../input-methods/settings/keyboardSettingsService")),
    ...(await import("../services/account/dictionary/userDictionaryState")),
    ...(await import("../services/account/survey/onboardingSurveyActions")),
    ...(await import("../services/account/usage/userUsageState")),
    ...(await import("../services/account/userInfoState")),
    ...(await import("../services/account/userSettingsState")),
    ...(await import("../services/api/clientSettings/ClientSettingsService")),
  };
};

const GERMAN_KEYBOARD: KeyboardAppEntry = {
  id: "ime:de-DE:qwertz",
  type: "ime",
  language: "de",
  locale: "de-DE",
  input_method: "qwertz",
};

const MALFORMED_VALUES = [
  undefined,
  null,
  "",
  "x",
  0,
  -1,
  1.5,
  true,
  [],
  {},
  [null],
  [7],
  ["x"],
  { a: 1 },
];

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" && value !== null;

const listPaths = (value: unknown, path: JsonPath = []): JsonPath[] =>
  isObject(value)
    ? [path, ...Object.keys(value).flatMap((key) => listPaths(value[key], [...path, key]))]
    : [path];

function replaceValue(value: unknown, [key, ...restPath]: JsonPath, newValue: unknown): unknown {
  if (key === undefined || !isObject(value)) return newValue;
  const changedChild = replaceValue(value[key], restPath, newValue);
  return Array.isArray(value)
    ? value.with(Number(key), changedChild)
    : { ...value, [key]: changedChild };
}

const corruptionArbitrary = fc.record({
  pathIndex: fc.nat(1000),
  newValue: fc.constantFrom(...MALFORMED_VALUES),
});

fuzz("ignores invalid values in malformed server responses", { fullRuns: 300, quickRuns: 5 }, () =>
  fc.asyncProperty(fc.infiniteStream(corruptionArbitrary), async (corruptions) => {
    transformResponse = keepResponse;
    const { phone } = await openSignedInPhone();
    const app = await phone.loadInApp("main", loadModules);
    const { userInfoActions, userSettingsActions, userDictionaryActions } = app;
    const syncClientSettings = () => app.clientSettingsService.syncFromServer();
    await userDictionaryActions.addWord({ term: "Ada" });
    await syncClientSettings();

    const appliedCorruptions: unknown[] = [];
    transformResponse = (path, body) => {
      const [{ pathIndex, newValue } = { pathIndex: 0, newValue: null }] = corruptions.take(1);
      const jsonPaths = listPaths(body);
      const jsonPath = jsonPaths[pathIndex % jsonPaths.length] ?? [];
      appliedCorruptions.push([path, jsonPath.join("."), newValue]);
      return replaceValue(body, jsonPath, newValue);
    };
    await userInfoActions.refreshUserInfo();
    await userSettingsActions.refreshUserSettings("fr-FR");
    await app.userUsageActions.refreshUserUsage();
    await userDictionaryActions.getAllWords();
    await app.onboardingSurveyActions.refreshOnboardingSurveySubmitted();
    await syncClientSettings();
    await userSettingsActions.chooseVariant("en", "en-GB");
    await userInfoActions.updateTranslationLanguage("ja");
    await app.keyboardSettingsService.addKeyboard(GERMAN_KEYBOARD);
    const failureMessage = JSON.stringify(appliedCorruptions);
    const { total_words, avg_wpm } = app.useUserUsageState.getState();
    for (const usageValue of [total_words, avg_wpm])
      expect(usageValue, failureMessage).toBeTypeOf("number");
    const { outputLanguages } = app.useUserSettingsState.getState();
    const words = app.useUserDictionaryState.getState().data.map(({ term }) => term);
    for (const text of [...Object.values(outputLanguages), ...words]) {
      expect(text, failureMessage).toBeTypeOf("string");
    }

    transformResponse = keepResponse;
    await userInfoActions.refreshUserInfo();
    await expect
      .poll(
        async () => {
          await syncClientSettings();
          return (await app.keyboardSettingsService.getLatestSnapshot()).enabled_keyboards;
        },
        { timeout: 10_000 },
      )
      .toContainEqual(GERMAN_KEYBOARD);
    const { translation_settings } = app.useUserInfoState.getState();
    expect(translation_settings?.target_languages, failureMessage).toEqual(["ja"]);
  }),
);
