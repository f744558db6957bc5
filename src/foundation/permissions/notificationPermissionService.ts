import { reportFailure } from "../errorReporting";
import { NotificationPermissionModule } from "../native/NotificationPermissionModule";
import { IS_ANDROID } from "../platformConstants";
import type { PermissionResult } from "./PermissionResult";

/**
 * "android13_plus" means Android 13 or newer, where the app must request
 * "android.permission.POST_NOTIFICATIONS" instead.
 */
export type NotificationPermission = Exclude<PermissionResult, "blocked"> | "android13_plus";

/**
 * Opens the notification settings. On Android 12 and older, also checks whether notifications are
 * allowed. Never rejects.
 */
export class NotificationPermissionService {
  async check(): Promise<NotificationPermission> {
    if (!IS_ANDROID) return "unavailable";
    const permission = await callNativeModule(
      () => NotificationPermissionModule?.checkNotificationPermission?.(),
      "NotificationPermissionModule 不可用，原生模块可能未正确注册",
      "检查通知权限时发生错误:",
    );
    if (permission === null) console.error("原生模块返回空结果");
    if (!permission) return "unavailable";
    if (permission.isAndroid13Plus) return "android13_plus";
    return permission.enabled ? "granted" : "denied";
  }

  /** Opens the notification settings. Resolves to false if that fails. */
  async openSettings(): Promise<boolean> {
    if (!IS_ANDROID) return false;
    const result = await callNativeModule(
      () => NotificationPermissionModule?.openNotificationSettings?.(),
      "NotificationPermissionModule 不可用，无法打开通知设置",
      "打开通知设置时发生错误:",
    );
    return result?.code === 0;
  }

  async getAndroidVersion(): Promise<string | null> {
    if (!IS_ANDROID) return null;
    const version = await callNativeModule(
      () => NotificationPermissionModule?.getAndroidVersion?.(),
      "NotificationPermissionModule 不可用，无法获取Android版本信息",
      "获取Android版本信息时发生错误:",
    );
    return version ?? null;
  }
}

/** Calls a native function. Resolves to undefined if the function is missing or fails. */
async function callNativeModule<Result>(
  callMethod: () => Promise<Result> | undefined,
  unavailableMessage: string,
  errorMessage: string,
): Promise<Result | undefined> {
  try {
    const result = callMethod();
    if (!result) console.error(unavailableMessage);
    return await result;
  } catch (error) {
    reportFailure(errorMessage, error);
    if (error instanceof Error) console.error("错误详情:", error.message, error.stack);
    return undefined;
  }
}

export const notificationPermissionService = new NotificationPermissionService();
