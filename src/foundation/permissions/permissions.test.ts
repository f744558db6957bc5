import { afterEach, expect, test, vi } from "vitest";
import { TestPhone } from "../../../phone/testing/TestPhone";

const loadModules = async () => ({
  ...(await import("react-native")).PermissionsAndroid,
  ...(await import("./notificationPermissionService")),
  nativeModule: (await import("../native/NotificationPermissionModule"))
    .NotificationPermissionModule,
});

afterEach(() => {
  vi.restoreAllMocks();
});

test("shows the permission dialog on every request until the user grants or permanently denies the permission", async () => {
  const phone = new TestPhone({ permissions: { microphone: "denied" } });
  const { PERMISSIONS, check, request } = await phone.loadInApp("main", loadModules);
  const requestMicrophone = async (choice: string | null) => {
    const result = request(PERMISSIONS.RECORD_AUDIO);
    await vi.waitFor(() => expect(phone.prompts.current).not.toBeNull());
    phone.prompts.resolveCurrentPrompt(choice);
    return result;
  };
  expect(await requestMicrophone(null)).toBe("denied");
  expect(await requestMicrophone("Don't allow")).toBe("denied");
  expect(await requestMicrophone("Don't allow")).toBe("never_ask_again");
  expect(await request(PERMISSIONS.RECORD_AUDIO)).toBe("never_ask_again");
  expect(phone.prompts.current).toBeNull();

  phone.settings.update({ permissions: { microphone: "denied" } });
  expect(await requestMicrophone("While using the app")).toBe("granted");
  expect(await check(PERMISSIONS.RECORD_AUDIO)).toBe(true);
});

test.each([
  { apiLevel: 33, notifications: "granted", expected: "android13_plus" },
  { apiLevel: 32, notifications: "granted", expected: "granted" },
  { apiLevel: 32, notifications: "denied", expected: "denied" },
] as const)(
  "reports the notification permission as $expected if notifications are $notifications on API level $apiLevel",
  async (testCase) => {
    const { apiLevel, notifications, expected } = testCase;
    const phone = new TestPhone({ apiLevel, permissions: { notifications } });
    const { notificationPermissionService } = await phone.loadInApp("main", loadModules);
    expect(await notificationPermissionService.check()).toBe(expected);
  },
);

test("reports the notification permission as unavailable if the native module is missing or fails", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const phone = new TestPhone();
  const { notificationPermissionService, nativeModule } = await phone.loadInApp(
    "main",
    loadModules,
  );
  if (!nativeModule) throw new Error("The main app must have NotificationPermissionModule.");
  expect(await notificationPermissionService.openSettings()).toBe(true);
  nativeModule.checkNotificationPermission = async () => null;
  expect(await notificationPermissionService.check()).toBe("unavailable");
  nativeModule.openNotificationSettings = () => Promise.reject(new Error("no such page"));
  expect(await notificationPermissionService.openSettings()).toBe(false);

  // `NotificationPermissionModule` doesn't exist in the keyboard.
  const keyboardService = (await phone.loadInApp("keyboard", loadModules))
    .notificationPermissionService;
  expect(await keyboardService.check()).toBe("unavailable");
  expect(await keyboardService.getAndroidVersion()).toBeNull();
  expect(log.mock.calls.map(([message]) => message)).toEqual([
    "原生模块返回空结果",
    "打开通知设置时发生错误:",
    "错误详情:",
    "NotificationPermissionModule 不可用，原生模块可能未正确注册",
    "NotificationPermissionModule 不可用，无法获取Android版本信息",
  ]);
});
