import fc from "fast-check";
import { expect } from "vitest";
import { fuzz } from "../../phone/testing/fuzz";
import { signedInPhone } from "../../phone/testing/signedInPhone";
import type { KeyboardAppEntry } from "../foundation/native/stored/KeyboardSettings";

type Place = readonly string[];
type Reply = (path: string, body: unknown) => unknown;

/** What the server really says, until a test has it say something else. */
const honest: Reply = (_, body) => body;
let reply = honest;

const load = async () => {
  const { fetch } = globalThis;
  // The app's own network is there by now, and its modules take it when they load.
  globalThis.fetch = async (input, options) => {
    const response = await fetch(input, options);
    const read = async () => reply(new URL(String(input)).pathname, await response.json());
    return new Proxy(response, {
      get(target, name) {
        if (name === "text") return async () => String(JSON.stringify(await read()));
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

const GERMAN: KeyboardAppEntry = {
  id: "ime:de-DE:qwertz",
  type: "ime",
  language: "de",
  locale: "de-DE",
  input_method: "qwertz",
};

const ODD = [undefined, null, "", "x", 0, -1, 1.5, true, [], {}, [null], [7], ["x"], { a: 1 }];

const isBranch = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" && value !== null;

const placesIn = (value: unknown, place: Place = []): Place[] =>
  isBranch(value)
    ? [place, ...Object.keys(value).flatMap((name) => placesIn(value[name], [...place, name]))]
    : [place];

function put(value: unknown, [name, ...rest]: Place, odd: unknown): unknown {
  if (name === undefined || !isBranch(value)) return odd;
  const changed = put(value[name], rest, odd);
  return Array.isArray(value) ? value.with(Number(name), changed) : { ...value, [name]: changed };
}

const mistake = fc.record({ at: fc.nat(1000), odd: fc.constantFrom(...ODD) });

fuzz("no odd word of the server's stays with the app", { all: 300, share: 5 }, () =>
  fc.asyncProperty(fc.infiniteStream(mistake), async (mistakes) => {
    reply = honest;
    const { phone } = await signedInPhone();
    const app = await phone.run("main", load);
    const { userInfoActions, userSettingsActions, userDictionaryActions } = app;
    const sync = () => app.clientSettingsService.syncFromServer();
    await userDictionaryActions.addWord({ term: "Ada" });
    await sync();

    const said: unknown[] = [];
    reply = (path, body) => {
      const [{ at, odd } = { at: 0, odd: null }] = mistakes.take(1);
      const places = placesIn(body);
      const place = places[at % places.length] ?? [];
      said.push([path, place.join("."), odd]);
      return put(body, place, odd);
    };
    await userInfoActions.refreshUserInfo();
    await userSettingsActions.refreshUserSettings("fr-FR");
    await app.userUsageActions.refreshUserUsage();
    await userDictionaryActions.getAllWords();
    await app.onboardingSurveyActions.refreshOnboardingSurveySubmitted();
    await sync();
    await userSettingsActions.chooseVariant("en", "en-GB");
    await userInfoActions.updateTranslationLanguage("ja");
    await app.keyboardSettingsService.addKeyboard(GERMAN);
    const told = JSON.stringify(said);
    const { total_words, avg_wpm } = app.useUserUsageState.getState();
    for (const figure of [total_words, avg_wpm]) expect(figure, told).toBeTypeOf("number");
    const { outputLanguages } = app.useUserSettingsState.getState();
    const words = app.useUserDictionaryState.getState().data.map(({ term }) => term);
    for (const text of [...Object.values(outputLanguages), ...words]) {
      expect(text, told).toBeTypeOf("string");
    }

    reply = honest;
    await userInfoActions.refreshUserInfo();
    await expect
      .poll(
        async () => {
          await sync();
          return (await app.keyboardSettingsService.getLatestSnapshot()).enabled_keyboards;
        },
        { timeout: 10_000 },
      )
      .toContainEqual(GERMAN);
    const { translation_settings } = app.useUserInfoState.getState();
    expect(translation_settings?.target_languages, told).toEqual(["ja"]);
  }),
);
