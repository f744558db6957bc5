import { type Permission, PermissionsAndroid } from "react-native";
import type { PermissionResult } from "../../../../foundation/permissions/PermissionResult";

const { PERMISSIONS } = PermissionsAndroid;

export const MICROPHONE: Permission = PERMISSIONS.RECORD_AUDIO;
/** Asked for from API level 33 on. */
export const NOTIFICATIONS: Permission = PERMISSIONS.POST_NOTIFICATIONS;

/** Without a question. Android tells a refusal for good from another one only when it is asked. */
export async function checkPermission(permission: Permission): Promise<PermissionResult> {
  return (await PermissionsAndroid.check(permission)) ? "granted" : "denied";
}

/** With the system's question, as long as that may be asked. */
export async function requestPermission(permission: Permission): Promise<PermissionResult> {
  const answer = await PermissionsAndroid.request(permission);
  return answer === "never_ask_again" ? "blocked" : answer;
}
