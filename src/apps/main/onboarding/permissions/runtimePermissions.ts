import { type Permission, PermissionsAndroid } from "react-native";
import type { PermissionResult } from "../../../../foundation/permissions/PermissionResult";

const { PERMISSIONS } = PermissionsAndroid;

export const MICROPHONE_PERMISSION: Permission = PERMISSIONS.RECORD_AUDIO;
/** Asked for from API level 33 on. */
export const NOTIFICATION_PERMISSION: Permission = PERMISSIONS.POST_NOTIFICATIONS;

/** Without a question. Android tells a refusal for good from another one only when it is asked. */
export async function checkPermission(permission: Permission): Promise<PermissionResult> {
  return (await PermissionsAndroid.check(permission)) ? "granted" : "denied";
}

/** With the system's question, as long as that may be asked. */
export async function requestPermission(permission: Permission): Promise<PermissionResult> {
  const result = await PermissionsAndroid.request(permission);
  return result === "never_ask_again" ? "blocked" : result;
}
