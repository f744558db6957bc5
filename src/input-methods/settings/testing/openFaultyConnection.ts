import fc from "fast-check";
import { FaultyPhone } from "../../../../phone/testing/FaultyPhone";
import { stubAdjustableClock } from "../../../../phone/testing/stubAdjustableClock";
import type { ResponseRule } from "../../../../server/ServerControl";
import { startTalvoranServer } from "../../../../server/startTalvoranServer";
import { isDeepEqual } from "../../../foundation/isDeepEqual";
import type { CategorySnapshot } from "../../../foundation/native/stored/ClientSettings";

const HOUR_MS = 3_600_000;
const YEAR_MS = 365 * 24 * HOUR_MS;

const responseRuleArbitrary = fc.record({
  path: fc.constantFrom("/user/set_keyboard_settings", "/user/sync_client_settings"),
  effect: fc.constantFrom<Omit<ResponseRule, "path">>(
    { delay: 20 },
    { status: 500 },
    { drop: true },
    { dropResponse: true },
    { conflict: true },
  ),
});

type GeneratedRule = typeof responseRuleArbitrary extends fc.Arbitrary<infer Value> ? Value : never;

const createMostlyConstantArbitrary = <Value>(
  usualValue: Value,
  ...otherArbitraries: fc.Arbitrary<Value>[]
) =>
  fc.oneof(
    { weight: 4 * otherArbitraries.length, arbitrary: fc.constant(usualValue) },
    ...otherArbitraries.map((arbitrary) => ({ weight: 1, arbitrary })),
  );

/** Random faults of the connection, the server, the phone's storage and its clock. */
export const faultsArbitrary = fc.record({
  rule: createMostlyConstantArbitrary<GeneratedRule | null>(null, responseRuleArbitrary),
  /** Delays of the response in milliseconds. Two delays mean that the response arrives twice. */
  responseDelays: createMostlyConstantArbitrary<number[]>(
    [0],
    fc.constant([25]),
    fc.constant([0, 25]),
  ),
  storageDelayMs: createMostlyConstantArbitrary<number>(0, fc.constant(3)),
  clockOffsetMs: createMostlyConstantArbitrary<number>(
    0,
    fc.constantFrom(5000, -HOUR_MS, HOUR_MS, -YEAR_MS, YEAR_MS),
  ),
});

export type Faults = typeof faultsArbitrary extends fc.Arbitrary<infer Value> ? Value : never;

const NO_FAULTS: Faults = { rule: null, responseDelays: [0], storageDelayMs: 0, clockOffsetMs: 0 };

const loadMainApp = async () => ({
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

/**
 * Opens two phones. `resetWithNewUser` signs both in with the same account. `applyFaults` adds
 * faults to the connection, the server, the storage and the clock. `syncPhones` removes them.
 */
export async function openFaultyConnection<Page>(loadPage: () => Promise<Page>) {
  const clock = stubAdjustableClock();
  const server = await startTalvoranServer({ clock: clock.getRealTime });
  const openPhone = async () => {
    const phone = new FaultyPhone();
    const main = await phone.loadInApp("main", async () => ({
      ...(await loadMainApp()),
      ...(await loadPage()),
    }));
    await main.setTalvoranAPIHost(server.url);
    return { phone, main, keyboard: await phone.loadInApp("keyboard", loadKeyboard) };
  };
  const phones = [await openPhone(), await openPhone()] as const;
  let accountCount = 0;
  let userId = "";
  const getServerSettings = () => server.accounts.getKeyboardSettings(userId);

  const applyFaults = (
    phone: FaultyPhone,
    { rule, responseDelays, storageDelayMs, clockOffsetMs }: Faults,
  ) => {
    if (rule) server.control.addRule({ path: rule.path, ...rule.effect });
    phone.getResponseDelays = () => responseDelays;
    phone.getFault = (callName) =>
      callName.startsWith("Storage") ? { delayMs: storageDelayMs } : {};
    if (clockOffsetMs) clock.setOffset(clockOffsetMs);
  };
  const clearFaults = () => {
    server.control.resetToDefaults();
    clock.setOffset(0);
    for (const { phone } of phones) {
      applyFaults(phone, NO_FAULTS);
      phone.settings.update({ online: true });
    }
  };
  return {
    phones,
    applyFaults,
    /** Clears both phones and signs them in with a new account. */
    async resetWithNewUser() {
      clearFaults();
      const { link: _, ...auth } = server.signIn({ email: `ada${accountCount++}@example.com` });
      userId = auth.user_id;
      for (const { main, keyboard } of phones) {
        await main.clientSettingsActions.clearClientSettings();
        await main.sharedStorageService.setItem("userInfo", { auth, user_id: userId });
        for (const app of [main, keyboard]) app.updateAuth(auth);
        await main.clientSettingsActions.refreshFromServer();
      }
    },
    /** Removes all faults, syncs both phones with the server, and returns the server's settings. */
    async syncPhones(): Promise<CategorySnapshot> {
      clearFaults();
      const isSynced = async ({ main }: (typeof phones)[number]) => {
        const { version, settings } = getServerSettings();
        const snapshot = await main.clientSettingsService.getLatestSnapshot("keyboard_settings");
        return isDeepEqual(snapshot, { ...settings, updated_at: version });
      };
      for (let round = 0; round < 20; round++) {
        for (const { main } of phones) await main.clientSettingsActions.refreshFromServer();
        if ((await Promise.all(phones.map(isSynced))).every(Boolean)) break;
        await new Promise((resolve) => setTimeout(resolve, 5));
      }
      // Update the displayed lists, as if the user had opened the main app on both phones.
      for (const { main } of phones) await main.clientSettingsActions.refreshFromServer();
      return getServerSettings().settings ?? {};
    },
  };
}
