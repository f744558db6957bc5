import fc from "fast-check";
import { FaultyPhone } from "../../../../phone/testing/FaultyPhone";
import { jumpingClock } from "../../../../phone/testing/jumpingClock";
import type { Rule } from "../../../../server/Control";
import { startTalvoranServer } from "../../../../server/startTalvoranServer";
import { isDeepEqual } from "../../../foundation/isDeepEqual";
import type { CategorySnapshot } from "../../../foundation/native/stored/ClientSettings";

const HOUR = 3_600_000;
const YEAR = 365 * 24 * HOUR;

const rule = fc.record({
  path: fc.constantFrom("/user/set_keyboard_settings", "/user/sync_client_settings"),
  answer: fc.constantFrom<Omit<Rule, "path">>(
    { delay: 20 },
    { status: 500 },
    { drop: true },
    { dropResponse: true },
    { conflict: true },
  ),
});

type Ruled = typeof rule extends fc.Arbitrary<infer Value> ? Value : never;

const mostly = <Value>(usual: Value, ...others: fc.Arbitrary<Value>[]) =>
  fc.oneof(
    { weight: 4 * others.length, arbitrary: fc.constant(usual) },
    ...others.map((arbitrary) => ({ weight: 1, arbitrary })),
  );

/** What the line, the server, the phone and its clock do from now on. */
export const troubles = fc.record({
  rule: mostly<Ruled | null>(null, rule),
  /** In milliseconds; two for an answer that comes twice. */
  arrivals: mostly<number[]>([0], fc.constant([25]), fc.constant([0, 25])),
  storage: mostly<number>(0, fc.constant(3)),
  clock: mostly<number>(0, fc.constantFrom(5000, -HOUR, HOUR, -YEAR, YEAR)),
});

export type Troubles = typeof troubles extends fc.Arbitrary<infer Value> ? Value : never;

const NONE: Troubles = { rule: null, arrivals: [0], storage: 0, clock: 0 };

const load = async () => ({
  ...(await import("../clientSettingsActions")),
  ...(await import("../keyboardEntries")),
  ...(await import("../keyboardSettingsState")),
  ...(await import("../../inputMethods")),
  ...(await import("../../../services/api/clientSettings/ClientSettingsService")),
  ...(await import("../../../services/auth/authChanges")),
  ...(await import("../../../foundation/storage/sharedStorageService")),
  ...(await import("../../../services/api/apiHost")),
});

const loadKeyboard = async () => ({
  ...(await import("../keyboardSettingsState")),
  ...(await import("../../../services/api/clientSettings/ClientSettingsService")),
  ...(await import("../../../services/auth/authChanges")),
});

/** Two phones of one person, on a line where everything goes wrong, and where it ends well. */
export async function openFaultyConnection<Page>(loadPage: () => Promise<Page>) {
  const clock = jumpingClock();
  const server = await startTalvoranServer({ clock: clock.rightTime });
  const openPhone = async () => {
    const phone = new FaultyPhone();
    const main = await phone.run("main", async () => ({
      ...(await load()),
      ...(await loadPage()),
    }));
    await main.setTalvoranAPIHost(server.url);
    return { phone, main, keyboard: await phone.run("keyboard", loadKeyboard) };
  };
  const phones = [await openPhone(), await openPhone()] as const;
  let accounts = 0;
  let userId = "";
  const stored = () => server.accounts.keyboardSettings(userId);

  const suffer = (phone: FaultyPhone, { rule, arrivals, storage, clock: shift }: Troubles) => {
    if (rule) server.control.addRule({ path: rule.path, ...rule.answer });
    phone.responseDelays = () => arrivals;
    phone.trouble = (step) => (step.startsWith("Storage") ? { delay: storage } : {});
    if (shift) clock.set(shift);
  };
  const recover = () => {
    server.control.reset();
    clock.set(0);
    for (const { phone } of phones) {
      suffer(phone, NONE);
      phone.settings.change({ online: true });
    }
  };
  return {
    phones,
    suffer,
    /** The same phones, with nothing on them. */
    async begin() {
      recover();
      const { link: _, ...auth } = server.signIn({ email: `ada${accounts++}@example.com` });
      userId = auth.user_id;
      for (const { main, keyboard } of phones) {
        await main.clientSettingsActions.clearClientSettings();
        await main.sharedStorageService.setItem("userInfo", { auth, user_id: userId });
        for (const app of [main, keyboard]) app.updateAuth(auth);
        await main.clientSettingsActions.refreshFromServer();
      }
    },
    /** Everything works again, until all have heard of all. Gives what the server has. */
    async end(): Promise<CategorySnapshot> {
      recover();
      const hasAll = async ({ main }: (typeof phones)[number]) => {
        const { version, settings } = stored();
        const snapshot = await main.clientSettingsService.getLatestSnapshot("keyboard_settings");
        return isDeepEqual(snapshot, { ...settings, updated_at: version });
      };
      for (let round = 0; round < 20; round++) {
        for (const { main } of phones) await main.clientSettingsActions.refreshFromServer();
        if ((await Promise.all(phones.map(hasAll))).every(Boolean)) break;
        await new Promise((resolve) => setTimeout(resolve, 5));
      }
      // Whoever looks at their keyboards on either phone now.
      for (const { main } of phones) await main.clientSettingsActions.refreshFromServer();
      return stored().settings ?? {};
    },
  };
}
