import fc from "fast-check";
import { expect, vi } from "vitest";
import { FaultyPhone } from "../../../phone/testing/FaultyPhone";
import { fuzz } from "../../../phone/testing/fuzz";
import type { Rule } from "../../../server/Control";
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
const TARGETS = ["de", "fr", "ja", "it"];

/** What becomes of the next request. */
const ANSWERS: Record<string, Omit<Rule, "path">> = {
  slow: { delay: 40 },
  down: { status: 503 },
  busy: { status: 429 },
  refuses: { status: 422 },
  refusesPolitely: { status: 200, body: { status: "ERROR" } },
};

const step = fc.record({
  does: fc.constantFrom("variant", "variant", "target", "elsewhere", "refresh", "line", "answer"),
  what: fc.constantFrom("target", ...Object.keys(VARIANTS)),
  number: fc.nat(11),
  answer: fc.constantFrom(...Object.keys(ANSWERS)),
  /** When answers arrive that come from now on; once for each number. */
  arrivals: fc.constantFrom([0], [0], [30], [0, 20]),
  /** Until the next step, in milliseconds. */
  wait: fc.constantFrom(0, 0, 5, 30, 60),
});

const steps = fc.array(step, { maxLength: 30, size: "max" });

const pass = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

fuzz(
  "the last choice of a language holds, on phone and server",
  { all: 400, share: 10 },
  async () => {
    const server = await startTalvoranServer();
    const { accounts, control } = server;
    let people = 0;

    return fc.asyncProperty(steps, fc.boolean(), async (steps, canRefuse) => {
      control.reset();
      const { link: _, ...auth } = server.signIn({ email: `ada${people++}@example.com` });
      const id = auth.user_id;
      const phone = new FaultyPhone();
      const shared = {
        TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST: server.url,
        userInfo: { auth, user_id: id },
      };
      await phone.own.call("StorageModule", "set", ["shared", shared]);
      const app = await phone.run("main", load);
      const { userInfoActions, userSettingsActions } = app;
      await userInfoActions.getUserInfo();
      /** By language, or "target": what was chosen last; nothing where the server may have refused it. */
      const lastWord = new Map<string, string>();
      const work = new Set<Promise<unknown>>();
      const run = (task: Promise<unknown>) => {
        work.add(task);
        task.finally(() => work.delete(task));
      };

      const isOnItsWay = async (what: string) => {
        const settings = await app.localStorageService.getItem("user-settings");
        const unsent = await app.localStorageService.getItem("unsent-choices");
        return what === "target"
          ? unsent?.["translation_settings.target_languages"] !== undefined
          : settings?.unsent?.[what] !== undefined;
      };
      const chooseElsewhere = async (what: string, code: string) => {
        // Which of the two was the last cannot be told then, and the server takes only whole maps.
        if (work.size > 0 || (await isOnItsWay(what))) return;
        lastWord.set(what, code);
        if (what === "target") {
          accounts.changeUserRecord(id, { translation_settings: { target_languages: [code] } });
        } else accounts.setOutputLanguages(id, { ...accounts.outputLanguages(id), [what]: code });
      };

      for (const { does, what, number, answer, arrivals, wait } of steps) {
        phone.responseDelays = () => [...arrivals];
        const codes = VARIANTS[what] ?? TARGETS;
        const code = codes[number % codes.length] as string;
        if (does === "elsewhere") await chooseElsewhere(what, code);
        else if (does === "variant" && what !== "target") {
          lastWord.set(what, code);
          run(userSettingsActions.chooseVariant(what, code));
        } else if (does === "target" || does === "variant") {
          const target = TARGETS[number % TARGETS.length] as string;
          lastWord.set("target", target);
          run(userInfoActions.updateTranslationLanguage(target));
        } else if (does === "refresh") {
          run(userSettingsActions.refreshUserSettings());
          run(userInfoActions.refreshUserInfo());
        } else if (does === "line") phone.settings.change({ online: number % 2 === 0 });
        else {
          if (answer.startsWith("refuses") && !canRefuse) continue;
          const path = number % 2 ? "/user/update_settings" : "/user/set_dictation_settings";
          control.addRule({ path, ...ANSWERS[answer] });
        }
        await pass(wait);
      }
      phone.responseDelays = () => [0];
      phone.settings.change({ online: true });
      await Promise.all(work);
      control.reset();
      const refresh = async () => {
        await userSettingsActions.refreshUserSettings();
        await userInfoActions.refreshUserInfo();
      };
      await vi.waitFor(async () => {
        await refresh();
        for (const what of ["target", ...Object.keys(VARIANTS)]) {
          expect(await isOnItsWay(what), what).toBe(false);
        }
      }, 10_000);
      await refresh();

      const record = await accounts.userRecord(id);
      const user = app.useUserInfoState.getState();
      expect(user.translation_settings).toEqual(record.translation_settings);
      const { outputLanguages } = app.useUserSettingsState.getState();
      const known = accounts.outputLanguages(id);
      expect(outputLanguages).toMatchObject(known);
      if (canRefuse) return;
      const target = lastWord.get("target");
      if (target) expect(record.translation_settings).toEqual({ target_languages: [target] });
      lastWord.delete("target");
      expect(known).toMatchObject(Object.fromEntries(lastWord));
    });
  },
);
