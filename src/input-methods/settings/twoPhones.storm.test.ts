import fc from "fast-check";
import { expect, vi } from "vitest";
import { TestPhone } from "../../../phone/testing/phone";
import { storm } from "../../../phone/testing/storm";
import { startTalvoranServer } from "../../../server/startTalvoranServer";
import type { KeyboardAppEntry } from "../../foundation/native/stored/KeyboardSettings";

const load = async () => ({
  ...(await import("./clientSettingsActions")),
  ...(await import("./keyboardEntries")),
  ...(await import("./keyboardSettingsState")),
  ...(await import("../inputMethods")),
  ...(await import("../../foundation/storage/sharedStorageService")),
  ...(await import("../../services/api/apiHost")),
});

type App = Awaited<ReturnType<typeof load>>;

const KEYBOARDS = 8;
const WRITE = "/user/set_keyboard_settings";

const act = fc.oneof(
  { weight: 6, arbitrary: fc.constant("toggle" as const) },
  { weight: 2, arbitrary: fc.constantFrom("move" as const, "offline" as const) },
  { weight: 2, arbitrary: fc.constantFrom("online" as const, "sync" as const) },
  // The server has the edit, and the phone never hears of it.
  { weight: 1, arbitrary: fc.constant("lose" as const) },
  { weight: 1, arbitrary: fc.constant("pause" as const) },
);

const steps = fc.array(fc.record({ phone: fc.nat(1), act, number: fc.nat(KEYBOARDS - 1) }), {
  minLength: 1,
  maxLength: 30,
});

/** Two phones on one account, whose owner changes keyboards on both. */
storm(
  "two phones end with the same keyboards, and no change is lost",
  { all: 300, share: 15 },
  async () => {
    for (const level of ["log", "warn", "error"] as const) {
      vi.spyOn(console, level).mockImplementation(() => {});
    }
    const server = await startTalvoranServer();
    const phones = [new TestPhone(), new TestPhone()];
    const apps: App[] = [];
    for (const phone of phones) {
      const app = await phone.run("main", load);
      await app.setTalvoranAPIHost(server.url);
      apps.push(app);
    }
    let accounts = 0;

    return fc.asyncProperty(steps, async (steps) => {
      server.control.reset();
      const { link: _, ...auth } = server.signIn({ email: `ada${accounts++}@example.com` });
      for (const [index, app] of apps.entries()) {
        phones[index]?.settings.change({ online: true });
        await app.clientSettingsActions.clearClientSettings();
        await app.sharedStorageService.setItem("userInfo", { auth, user_id: auth.user_id });
        await app.clientSettingsActions.refreshFromServer();
      }
      const [{ getAllInputMethods, toKeyboardEntry }] = apps as [App, App];
      const keyboards = getAllInputMethods().slice(0, KEYBOARDS).map(toKeyboardEntry);
      /** What was last said of each keyboard on each phone. */
      const lastWord = apps.map(() => new Map<string, boolean>());

      for (const { phone, act, number } of steps) {
        const app = apps[phone] as App;
        const entries = app.useKeyboardSettingsState.getState().entries;
        if (act === "toggle") {
          const entry = keyboards[number] as KeyboardAppEntry;
          const isOn = entries.some(({ id }) => id === entry.id);
          const next = isOn ? entries.filter(({ id }) => id !== entry.id) : [...entries, entry];
          lastWord[phone]?.set(entry.id, !isOn);
          await app.keyboardSettingsActions.setKeyboards(next, entries);
        } else if (act === "move") {
          const place = number % entries.length;
          const moved = [...entries.slice(place), ...entries.slice(0, place)];
          await app.keyboardSettingsActions.setKeyboards(moved, entries);
        } else if (act === "online" || act === "offline") {
          phones[phone]?.settings.change({ online: act === "online" });
        } else if (act === "sync") await app.clientSettingsActions.refreshFromServer();
        else if (act === "lose") server.control.addRule({ path: WRITE, drop: true });
        else await new Promise((resolve) => setTimeout(resolve, number));
      }

      server.control.reset();
      for (const phone of phones) phone.settings.change({ online: true });
      for (const _ of [1, 2, 3]) {
        for (const app of apps) {
          await app.clientSettingsActions.refreshFromServer();
        }
      }
      const stored = server.accounts.keyboardSettings(auth.user_id).settings as {
        enabled_keyboards: KeyboardAppEntry[];
      };
      for (const app of apps) {
        expect(app.useKeyboardSettingsState.getState().entries).toEqual(stored.enabled_keyboards);
      }
      for (const { id } of keyboards) {
        const words = lastWord.flatMap((said) => said.get(id) ?? []);
        // Where the phones say different things, either may be the last.
        if (new Set(words).size !== 1) continue;
        const isOn = stored.enabled_keyboards.some((entry) => entry.id === id);
        expect(isOn, `${id} is on`).toBe(words[0]);
      }
    });
  },
);
