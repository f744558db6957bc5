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

/** What the settings remember of the questions, since the system does not tell. */
const PERMISSION_SETTING_KEYS = {
  microphone: { requestedKey: "isRequestMicrophone", blockedKey: "isBlockedMicrophone" },
  notifications: { requestedKey: "isRequestNotification", blockedKey: "isBlockedNotification" },
} as const;

/** A refusal for good looks like any other until the next question. */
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

function saveRequestResult(
  permission: keyof typeof PERMISSION_SETTING_KEYS,
  result: PermissionResult,
): void {
  const { requestedKey, blockedKey } = PERMISSION_SETTING_KEYS[permission];
  const change = { [requestedKey]: true, [blockedKey]: result === "blocked" };
  // A check may come before the change is written.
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

/** Older phones ask nobody; who cannot tell counts as allowed. */
async function checkLegacyNotifications(): Promise<PermissionResult> {
  return (await notificationPermissionService.check()) === "denied" ? "denied" : "granted";
}

/** Each check brings `usePermissionInfoState` up to date, and gives whether all is well. */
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

  /** Ends when the system's list of keyboards is open. */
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
    saveRequestResult("microphone", result);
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
    saveRequestResult("notifications", result);
    return updateNotificationStatus(result);
  },

  openNotificationSettings: () => notificationPermissionService.openSettings(),
};
