import { type Permission, PermissionsAndroid } from "react-native";
import type { PermissionResult } from "../../../../foundation/permissions/PermissionResult";

const { PERMISSIONS } = PermissionsAndroid;

export const MICROPHONE_PERMISSION: Permission = PERMISSIONS.RECORD_AUDIO;
/** Permission to show notifications. Required since API level 33. */
export const NOTIFICATION_PERMISSION: Permission = PERMISSIONS.POST_NOTIFICATIONS;

/**
 * Checks a permission without a dialog. The result is never "blocked", because Android reports a
 * permanent denial only when the permission is requested.
 */
export async function checkPermission(permission: Permission): Promise<PermissionResult> {
  return (await PermissionsAndroid.check(permission)) ? "granted" : "denied";
}

/**
 * Requests a permission. Android shows a dialog unless the user has already granted or permanently
 * denied the permission.
 */
export async function requestPermission(permission: Permission): Promise<PermissionResult> {
  const result = await PermissionsAndroid.request(permission);
  return result === "never_ask_again" ? "blocked" : result;
}
