import { Platform } from "react-native";
import { keyboardStatusService } from "../../../../foundation/keyboardStatusService";
import { networkPermissionService } from "../../../../foundation/permissions/networkPermissionService";
import { notificationPermissionService } from "../../../../foundation/permissions/notificationPermissionService";
import type { PermissionResult } from "../../../../foundation/permissions/PermissionResult";
import {
  appSettingsActions,
  useAppSettingsState,
} from "../../../../foundation/settings/appSettingsState";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { usePermissionInfoState } from "./permissionInfoState";
import {
  checkPermission,
  MICROPHONE_PERMISSION,
  NOTIFICATION_PERMISSION,
  requestPermission,
} from "./runtimePermissions";

export const REQUIRES_NOTIFICATION_PERMISSION = Number.parseInt(String(Platform.Version), 10) >= 33;

const updatePermissionInfo = usePermissionInfoState.setState;

/**
 * Settings that store whether a permission was requested, and whether the user permanently denied
 * it. They are needed because Android reports a permanent denial only in response to a request.
 */
const PERMISSION_SETTING_KEYS = {
  microphone: { requestedKey: "isRequestMicrophone", blockedKey: "isBlockedMicrophone" },
  notifications: { requestedKey: "isRequestNotification", blockedKey: "isBlockedNotification" },
} as const;

/**
 * Returns "blocked" instead of "denied" if the user permanently denied the permission when the app
 * requested it. A mere check of the permission can't tell the two apart on Android.
 */
function resolveBlockedStatus(
  permission: keyof typeof PERMISSION_SETTING_KEYS,
  result: PermissionResult,
): PermissionResult {
  const { requestedKey, blockedKey } = PERMISSION_SETTING_KEYS[permission];
  const settings = useAppSettingsState.getState();
  if (result === "granted" && settings[blockedKey]) {
    fireAndForget(appSettingsActions.updateAppSettings({ [blockedKey]: false }));
  }
  return result === "denied" && settings[requestedKey] && settings[blockedKey] ? "blocked" : result;
}

function savePermissionRequestResult(
  permission: keyof typeof PERMISSION_SETTING_KEYS,
  result: PermissionResult,
): void {
  const { requestedKey, blockedKey } = PERMISSION_SETTING_KEYS[permission];
  const change = { [requestedKey]: true, [blockedKey]: result === "blocked" };
  // Update the state immediately, because a check may run before the settings are stored.
  useAppSettingsState.setState(change);
  fireAndForget(appSettingsActions.updateAppSettings(change));
}

function updateMicrophoneStatus(microphoneStatus: PermissionResult): boolean {
  const microphoneEnabled = microphoneStatus === "granted";
  updatePermissionInfo({ microphoneStatus, microphoneEnabled });
  return microphoneEnabled;
}

function updateNotificationStatus(notificationStatus: PermissionResult): boolean {
  const notificationEnabled = notificationStatus === "granted";
  updatePermissionInfo({ notificationStatus, notificationEnabled });
  return notificationEnabled;
}

/**
 * Checks whether notifications are enabled below API level 33. There, they don't need a permission,
 * but the user can disable them. If their status is unknown, they count as enabled.
 */
async function checkLegacyNotifications(): Promise<PermissionResult> {
  return (await notificationPermissionService.check()) === "denied" ? "denied" : "granted";
}

/**
 * Functions that check and request permissions. Each check updates `usePermissionInfoState` and
 * returns whether the permission is granted.
 */
export const permissionInfoActions = {
  async checkKeyboardPermission(): Promise<boolean> {
    const { active, enabled, fullAccessEnabled } = await keyboardStatusService.getKeyboardStatus();
    updatePermissionInfo({
      keyboardActive: active,
      keyboardEnabled: enabled,
      keyboardFullAccessEnabled: fullAccessEnabled,
    });
    return enabled && fullAccessEnabled;
  },

  /** Opens the system's keyboard settings. May resolve before they cover the app. */
  async requestKeyboardPermission(): Promise<void> {
    await keyboardStatusService.openKeyboardSettings();
    fireAndForget(appSettingsActions.updateAppSettings({ isRequestAddKeyboard: true }));
  },

  async checkMicrophonePermission(): Promise<boolean> {
    return updateMicrophoneStatus(
      resolveBlockedStatus("microphone", await checkPermission(MICROPHONE_PERMISSION)),
    );
  },

  async requestMicrophonePermission(): Promise<boolean> {
    const result = await requestPermission(MICROPHONE_PERMISSION);
    savePermissionRequestResult("microphone", result);
    return updateMicrophoneStatus(result);
  },

  async checkNetworkPermission(): Promise<boolean> {
    const networkStatus = await networkPermissionService.check();
    const networkEnabled = networkStatus === "granted";
    updatePermissionInfo({ networkStatus, networkEnabled });
    return networkEnabled;
  },

  async checkNotifications(): Promise<boolean> {
    const result = REQUIRES_NOTIFICATION_PERMISSION
      ? await checkPermission(NOTIFICATION_PERMISSION)
      : await checkLegacyNotifications();
    return updateNotificationStatus(resolveBlockedStatus("notifications", result));
  },

  async requestNotifications(): Promise<boolean> {
    const result = REQUIRES_NOTIFICATION_PERMISSION
      ? await requestPermission(NOTIFICATION_PERMISSION)
      : await checkLegacyNotifications();
    savePermissionRequestResult("notifications", result);
    return updateNotificationStatus(result);
  },

  openNotificationSettings: () => notificationPermissionService.openSettings(),
};
