import { expect, it, test, vi } from "vitest";
import type { SettingsChange } from "../../../../../phone/contract";
import { TestPhone } from "../../../../../phone/testing/TestPhone";

async function openApp(settings: SettingsChange) {
  const phone = new TestPhone(settings);
  const load = async () => ({
    ...(await import("./permissionInfoActions")),
    ...(await import("./permissionInfoState")),
    ...(await import("../../../../foundation/settings/appSettingsState")),
  });
  const app = await phone.loadInApp("main", load);
  const answerPrompt = async (choice: string) => {
    await vi.waitFor(() => expect(phone.prompts.current).not.toBeNull());
    phone.prompts.resolveCurrentPrompt(choice);
  };
  const getPermissionInfo = () => app.usePermissionInfoState.getState();
  return { phone, answerPrompt, getPermissionInfo, load, ...app };
}

it("remembers a permanently denied microphone permission until the user grants it in the system settings", async () => {
  const app = await openApp({ permissions: { microphone: "denied" } });
  const requestMicrophone = async (choice: string) => {
    const request = app.permissionInfoActions.requestMicrophonePermission();
    await app.answerPrompt(choice);
    return request;
  };
  const statuses: string[] = [];
  const checkMicrophone = async () => {
    await app.permissionInfoActions.checkMicrophonePermission();
    statuses.push(app.getPermissionInfo().microphoneStatus);
  };
  for (const _ of [1, 2]) {
    expect(await requestMicrophone("Don't allow")).toBe(false);
    await checkMicrophone();
  }
  expect(statuses).toEqual(["denied", "blocked"]);

  // After a restart, the app knows the status only from the stored settings.
  const restartedApp = await app.phone.loadInApp("main", app.load);
  await restartedApp.appSettingsActions.getAppSettings();
  await restartedApp.permissionInfoActions.checkMicrophonePermission();
  expect(restartedApp.usePermissionInfoState.getState().microphoneStatus).toBe("blocked");

  app.phone.settings.update({ permissions: { microphone: "granted" } });
  expect(await restartedApp.permissionInfoActions.checkMicrophonePermission()).toBe(true);
  await expect
    .poll(async () => (await restartedApp.appSettingsActions.getAppSettings()).isBlockedMicrophone)
    .toBe(false);
});

test.each([
  { apiLevel: 34, notifications: "denied", hasPrompt: true, isEnabled: true },
  { apiLevel: 32, notifications: "granted", hasPrompt: false, isEnabled: true },
  // Below API level 33, Android has no permission dialog for notifications, so they remain
  // disabled.
  { apiLevel: 32, notifications: "denied", hasPrompt: false, isEnabled: false },
] as const)(
  "on Android API level $apiLevel, requesting the notification permission (currently $notifications) returns $isEnabled",
  async (row) => {
    const { apiLevel, notifications, hasPrompt, isEnabled } = row;
    const app = await openApp({ apiLevel, permissions: { notifications } });
    const request = app.permissionInfoActions.requestNotifications();
    if (hasPrompt) await app.answerPrompt("Allow");
    expect(await request).toBe(isEnabled);
    expect(app.phone.prompts.current).toBeNull();
    expect(await app.permissionInfoActions.checkNotifications()).toBe(isEnabled);
    // Settings updates are queued, so this one resolves after the result of the request has been
    // stored.
    expect(await app.appSettingsActions.updateAppSettings({})).toMatchObject({
      isRequestNotification: true,
    });
  },
);
