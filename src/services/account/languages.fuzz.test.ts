import fc from "fast-check";
import { expect, vi } from "vitest";
import { FaultyPhone } from "../../../phone/testing/FaultyPhone";
import { fuzz } from "../../../phone/testing/fuzz";
import type { ResponseRule } from "../../../server/ServerControl";
import { startTalvoranServer } from "../../../server/startTalvoranServer";

const load = async () => ({
  ...(await import("./userInfoState")),
  ...(await import("./userSettingsState")),
  ...(await import("../../foundation/storage/localStorageService")),
});

const VARIANTS: Record<string, string[]> = {
  en: ["en-US", "en-GB"],
  zh: ["zh-CN", "zh-HK", "zh-TW"],
  pt: ["pt-PT", "pt-BR"],
};
const TARGET_LANGUAGES = ["de", "fr", "ja", "it"];

/** Faults that the test can inject into the server's next response. */
const RESPONSE_RULES: Record<string, Omit<ResponseRule, "path">> = {
  slow: { delay: 40 },
  down: { status: 503 },
  busy: { status: 429 },
  rejects: { status: 422, body: { status: "ERROR" } },
  rejectsWithStatusOk: { status: 200, body: { status: "ERROR" } },
};

const stepArbitrary = fc.record({
  action: fc.constantFrom(
    "chooseVariant",
    "chooseVariant",
    "chooseTarget",
    "chooseOnOtherDevice",
    "refresh",
    "switchNetwork",
    "addResponseRule",
  ),
  setting: fc.constantFrom("target", ...Object.keys(VARIANTS)),
  randomNumber: fc.nat(11),
  response: fc.constantFrom(...Object.keys(RESPONSE_RULES)),
  /**
   * Delays of the responses that arrive before the next step, in milliseconds. With two delays,
   * each response arrives twice.
   */
  responseDelays: fc.constantFrom([0], [0], [30], [0, 20]),
  /** Delay before the next step, in milliseconds. */
  delayMs: fc.constantFrom(0, 0, 5, 30, 60),
});

const stepsArbitrary = fc.array(stepArbitrary, { maxLength: 30, size: "max" });

const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

fuzz(
  "the device and the server both end up with the languages that the user selected last",
  { fullRuns: 400, quickRuns: 10 },
  async () => {
    const server = await startTalvoranServer();
    const { accounts, control } = server;
    let userCount = 0;

    return fc.asyncProperty(stepsArbitrary, fc.boolean(), async (steps, canReject) => {
      control.resetToDefaults();
      const { link: _, ...auth } = server.signIn({ email: `ada${userCount++}@example.com` });
      const userId = auth.user_id;
      const phone = new FaultyPhone();
      const sharedValues = {
        TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST: server.url,
        userInfo: { auth, user_id: userId },
      };
      await phone.backendModules.call("StorageModule", "set", ["shared", sharedValues]);
      const app = await phone.loadInApp("main", load);
      const { userInfoActions, userSettingsActions } = app;
      await userInfoActions.getUserInfo();
      /**
       * The user's last choices: the variant of each dictation language, and the translation
       * language under the key "target".
       */
      const lastChoices = new Map<string, string>();
      const pendingTasks = new Set<Promise<unknown>>();
      const addTask = (task: Promise<unknown>) => {
        pendingTasks.add(task);
        task.finally(() => pendingTasks.delete(task));
      };

      const isPending = async (setting: string) => {
        const settings = await app.localStorageService.getItem("user-settings");
        const pendingSettings = await app.localStorageService.getItem("unsent-choices");
        return setting === "target"
          ? pendingSettings?.["translation_settings.target_languages"] !== undefined
          : settings?.unsent?.[setting] !== undefined;
      };
      const chooseOnOtherDevice = async (setting: string, code: string) => {
        // Skip this while a choice on this device is pending. Its upload replaces the variants of
        // all languages, and could arrive before or after the choice on the other device.
        if (pendingTasks.size > 0 || (await isPending(setting))) return;
        lastChoices.set(setting, code);
        if (setting === "target") {
          accounts.updateUserRecord(userId, { translation_settings: { target_languages: [code] } });
        } else
          accounts.setOutputLanguages(userId, {
            ...accounts.getOutputLanguages(userId),
            [setting]: code,
          });
      };

      for (const { action, setting, randomNumber, response, responseDelays, delayMs } of steps) {
        phone.getResponseDelays = () => [...responseDelays];
        const codes = VARIANTS[setting] ?? TARGET_LANGUAGES;
        const code = codes[randomNumber % codes.length] as string;
        if (action === "chooseOnOtherDevice") await chooseOnOtherDevice(setting, code);
        else if (action === "chooseVariant" && setting !== "target") {
          lastChoices.set(setting, code);
          addTask(userSettingsActions.chooseVariant(setting, code));
        } else if (action === "chooseTarget" || action === "chooseVariant") {
          const target = TARGET_LANGUAGES[randomNumber % TARGET_LANGUAGES.length] as string;
          lastChoices.set("target", target);
          addTask(userInfoActions.updateTranslationLanguage(target));
        } else if (action === "refresh") {
          addTask(userSettingsActions.refreshUserSettings());
          addTask(userInfoActions.refreshUserInfo());
        } else if (action === "switchNetwork")
          phone.settings.update({ online: randomNumber % 2 === 0 });
        else {
          if (response.startsWith("rejects") && !canReject) continue;
          const path = randomNumber % 2 ? "/user/update_settings" : "/user/set_dictation_settings";
          control.addRule({ path, ...RESPONSE_RULES[response] });
        }
        await wait(delayMs);
      }
      phone.getResponseDelays = () => [0];
      phone.settings.update({ online: true });
      await Promise.all(pendingTasks);
      control.resetToDefaults();
      const refresh = async () => {
        await userSettingsActions.refreshUserSettings();
        await userInfoActions.refreshUserInfo();
      };
      await vi.waitFor(async () => {
        await refresh();
        for (const setting of ["target", ...Object.keys(VARIANTS)]) {
          expect(await isPending(setting), setting).toBe(false);
        }
      }, 10_000);
      await refresh();

      const record = await accounts.getUserRecord(userId);
      const user = app.useUserInfoState.getState();
      expect(user.translation_settings).toEqual(record.translation_settings);
      const { outputLanguages } = app.useUserSettingsState.getState();
      const serverLanguages = accounts.getOutputLanguages(userId);
      expect(outputLanguages).toMatchObject(serverLanguages);
      if (canReject) return;
      const target = lastChoices.get("target");
      if (target) expect(record.translation_settings).toEqual({ target_languages: [target] });
      lastChoices.delete("target");
      expect(serverLanguages).toMatchObject(Object.fromEntries(lastChoices));
    });
  },
);
