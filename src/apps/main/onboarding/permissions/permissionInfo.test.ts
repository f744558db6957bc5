import { expect, it, test, vi } from "vitest";
import type { SettingsChange } from "../../../../../phone/contract";
import { TestPhone } from "../../../../../phone/testing/phone";

async function open(settings: SettingsChange) {
  const phone = new TestPhone(settings);
  const load = async () => ({
    ...(await import("./permissionInfoActions")),
    ...(await import("./permissionInfoState")),
    ...(await import("../../../../foundation/settings/appSettingsState")),
  });
  const app = await phone.run("main", load);
  const answer = async (choice: string) => {
    await vi.waitFor(() => expect(phone.prompts.open).not.toBeNull());
    phone.prompts.answer(choice);
  };
  const status = () => app.usePermissionInfoState.getState();
  return { phone, answer, status, load, ...app };
}

it("remembers a refusal for good until the person allows it in the settings", async () => {
  const app = await open({ permissions: { microphone: "denied" } });
  const ask = async (choice: string) => {
    const request = app.permissionInfoActions.requestMicrophonePermission();
    await app.answer(choice);
    return request;
  };
  const seen: string[] = [];
  const check = async () => {
    await app.permissionInfoActions.checkMicrophonePermission();
    seen.push(app.status().microphoneStatus);
  };
  for (const _ of [1, 2]) {
    expect(await ask("Don't allow")).toBe(false);
    await check();
  }
  expect(seen).toEqual(["denied", "blocked"]);

  // Also after a restart, when only the settings know.
  const again = await app.phone.run("main", app.load);
  await again.appSettingsActions.getAppSettings();
  await again.permissionInfoActions.checkMicrophonePermission();
  expect(again.usePermissionInfoState.getState().microphoneStatus).toBe("blocked");

  app.phone.settings.change({ permissions: { microphone: "granted" } });
  expect(await again.permissionInfoActions.checkMicrophonePermission()).toBe(true);
  await expect
    .poll(async () => (await again.appSettingsActions.getAppSettings()).isBlockedMicrophone)
    .toBe(false);
});

test.each([
  { apiLevel: 34, notifications: "denied", asks: true, enabled: true },
  { apiLevel: 32, notifications: "granted", asks: false, enabled: true },
  // There is nothing to ask, and nothing is claimed.
  { apiLevel: 32, notifications: "denied", asks: false, enabled: false },
] as const)("notifications on API level $apiLevel, $notifications", async (row) => {
  const { apiLevel, notifications, asks, enabled } = row;
  const app = await open({ apiLevel, permissions: { notifications } });
  const request = app.permissionInfoActions.requestNotifications();
  if (asks) await app.answer("Allow");
  expect(await request).toBe(enabled);
  expect(app.phone.prompts.open).toBeNull();
  expect(await app.permissionInfoActions.checkNotifications()).toBe(enabled);
  // Ends after the answer is written.
  expect(await app.appSettingsActions.updateAppSettings({})).toMatchObject({
    isRequestNotification: true,
  });
});
