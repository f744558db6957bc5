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
  MICROPHONE,
  NOTIFICATIONS,
  requestPermission,
} from "./runtimePermissions";

export const ASKS_FOR_NOTIFICATIONS = Number.parseInt(String(Platform.Version), 10) >= 33;

const show = usePermissionInfoState.setState;

/** What the settings remember of the questions, since the system does not tell. */
const ASKED = {
  microphone: { isAsked: "isRequestMicrophone", isBlocked: "isBlockedMicrophone" },
  notifications: { isAsked: "isRequestNotification", isBlocked: "isBlockedNotification" },
} as const;

/** A refusal for good looks like any other until the next question. */
function withMemory(what: keyof typeof ASKED, answer: PermissionResult): PermissionResult {
  const { isAsked, isBlocked } = ASKED[what];
  const settings = useAppSettingsState.getState();
  if (answer === "granted" && settings[isBlocked]) {
    fireAndForget(appSettingsActions.updateAppSettings({ [isBlocked]: false }));
  }
  return answer === "denied" && settings[isAsked] && settings[isBlocked] ? "blocked" : answer;
}

function remember(what: keyof typeof ASKED, answer: PermissionResult): void {
  const { isAsked, isBlocked } = ASKED[what];
  const change = { [isAsked]: true, [isBlocked]: answer === "blocked" };
  // A check may come before the change is written.
  useAppSettingsState.setState(change);
  fireAndForget(appSettingsActions.updateAppSettings(change));
}

function showMicrophone(microphoneStatus: PermissionResult): boolean {
  const microphoneEnabled = microphoneStatus === "granted";
  show({ microphoneStatus, microphoneEnabled });
  return microphoneEnabled;
}

function showNotifications(notificationStatus: PermissionResult): boolean {
  const notificationEnabled = notificationStatus === "granted";
  show({ notificationStatus, notificationEnabled });
  return notificationEnabled;
}

/** Older phones ask nobody; who cannot tell counts as allowed. */
async function checkOldNotifications(): Promise<PermissionResult> {
  return (await notificationPermissionService.check()) === "denied" ? "denied" : "granted";
}

/** Each check brings `usePermissionInfoState` up to date, and gives whether all is well. */
export const permissionInfoActions = {
  async checkKeyboardPermission(): Promise<boolean> {
    const { active, enabled, fullAccessEnabled } = await keyboardStatusService.getKeyboardStatus();
    show({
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
    return showMicrophone(withMemory("microphone", await checkPermission(MICROPHONE)));
  },

  async requestMicrophonePermission(): Promise<boolean> {
    const answer = await requestPermission(MICROPHONE);
    remember("microphone", answer);
    return showMicrophone(answer);
  },

  async checkNetworkPermission(): Promise<boolean> {
    const networkStatus = await networkPermissionService.check();
    const networkEnabled = networkStatus === "granted";
    show({ networkStatus, networkEnabled });
    return networkEnabled;
  },

  async checkNotifications(): Promise<boolean> {
    const answer = ASKS_FOR_NOTIFICATIONS
      ? await checkPermission(NOTIFICATIONS)
      : await checkOldNotifications();
    return showNotifications(withMemory("notifications", answer));
  },

  async requestNotifications(): Promise<boolean> {
    const answer = ASKS_FOR_NOTIFICATIONS
      ? await requestPermission(NOTIFICATIONS)
      : await checkOldNotifications();
    remember("notifications", answer);
    return showNotifications(answer);
  },

  openNotificationSettings: () => notificationPermissionService.openSettings(),
};
