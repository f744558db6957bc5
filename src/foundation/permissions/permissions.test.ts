import { afterEach, expect, test, vi } from "vitest";
import { TestPhone } from "../../../phone/testing/phone";

const load = async () => ({
  ...(await import("react-native")).PermissionsAndroid,
  ...(await import("./notificationPermissionService")),
  native: (await import("../native/NotificationPermissionModule")).NotificationPermissionModule,
});

afterEach(() => {
  vi.restoreAllMocks();
});

test("a permission is asked for until it is granted or refused for good", async () => {
  const phone = new TestPhone({ permissions: { microphone: "denied" } });
  const { PERMISSIONS, check, request } = await phone.run("main", load);
  const ask = async (choice: string | null) => {
    const answer = request(PERMISSIONS.RECORD_AUDIO);
    await vi.waitFor(() => expect(phone.prompts.open).not.toBeNull());
    phone.prompts.answer(choice);
    return answer;
  };
  expect(await ask(null)).toBe("denied");
  expect(await ask("Don't allow")).toBe("denied");
  expect(await ask("Don't allow")).toBe("never_ask_again");
  expect(await request(PERMISSIONS.RECORD_AUDIO)).toBe("never_ask_again");
  expect(phone.prompts.open).toBeNull();

  phone.settings.change({ permissions: { microphone: "denied" } });
  expect(await ask("While using the app")).toBe("granted");
  expect(await check(PERMISSIONS.RECORD_AUDIO)).toBe(true);
});

test.each([
  { apiLevel: 33, notifications: "granted", answer: "android13_plus" },
  { apiLevel: 32, notifications: "granted", answer: "granted" },
  { apiLevel: 32, notifications: "denied", answer: "denied" },
] as const)("notifications on API level $apiLevel: $answer", async (row) => {
  const { apiLevel, notifications, answer } = row;
  const phone = new TestPhone({ apiLevel, permissions: { notifications } });
  const { notificationPermissionService } = await phone.run("main", load);
  expect(await notificationPermissionService.check()).toBe(answer);
});

test("a phone that cannot tell counts as unavailable", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const phone = new TestPhone();
  const { notificationPermissionService, native } = await phone.run("main", load);
  if (!native) throw new Error("The main app has this module.");
  expect(await notificationPermissionService.openSettings()).toBe(true);
  native.checkNotificationPermission = async () => null;
  expect(await notificationPermissionService.check()).toBe("unavailable");
  native.openNotificationSettings = () => Promise.reject(new Error("no such page"));
  expect(await notificationPermissionService.openSettings()).toBe(false);

  // The keyboard has no such module.
  const keyboard = (await phone.run("keyboard", load)).notificationPermissionService;
  expect(await keyboard.check()).toBe("unavailable");
  expect(await keyboard.getAndroidVersion()).toBeNull();
  expect(log.mock.calls.map(([what]) => what)).toEqual([
    "原生模块返回空结果",
    "打开通知设置时发生错误:",
    "错误详情:",
    "NotificationPermissionModule 不可用，原生模块可能未正确注册",
    "NotificationPermissionModule 不可用，无法获取Android版本信息",
  ]);
});
