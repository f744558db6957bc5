import { TALVORAN_APP_ID, TALVORAN_BUILD_ENV } from "../../../foundation/configConstants";
import { appDebugSettingsActions } from "../../../foundation/state/appDebugSettings";
import { appOnboardingStateActions } from "../../../foundation/state/appOnboardingState";
import { sharedLocalSettingsActions } from "../../../foundation/state/sharedLocalSettings";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { syncInterfaceLanguageTag } from "../../../i18n/interfaceLanguageChoice";
import { syncKeyboardSettingsOnShow } from "../../../input-methods/settings/keyboardSettingsState";
import { keyboardInputService } from "../../../keyboard-engine/host/keyboardInputService";
import { trackedTranscriptActions } from "../../../keyboard-engine/transcript/trackedTranscriptActions";
import { userInfoActions } from "../../../services/account/userInfoState";
import { importantNotificationActions } from "../../../services/voice/importantNotificationStore";
import { readKeyboardInputContext } from "../../../services/voice/keyboardInputContext";
import { publishVoiceRecorderState } from "../../../services/voice/voiceRecorderStore";

/**
 * Reloads the data that the keyboard shares with the main app. Called each time the keyboard
 * appears. The reads run in parallel. If one fails, the old value remains.
 */
export function syncSharedState(): void {
  publishVoiceRecorderState();
  fireAndForget(resetTranscriptOnHostAppChange());
  fireAndForget(sharedLocalSettingsActions.syncSharedLocalSettings());
  fireAndForget(syncInterfaceLanguageTag());
  fireAndForget(appOnboardingStateActions.syncAppOnboardingState());
  fireAndForget(importantNotificationActions.syncImportantNotification());
  fireAndForget(userInfoActions.getUserInfo());
  if (TALVORAN_BUILD_ENV !== "prod") {
    fireAndForget(appDebugSettingsActions.syncAppDebugSettings());
  }
  fireAndForget(syncKeyboardSettingsOnShow());
}

/**
 * Clears the undo history if the user has switched to another host app, because dictations in the
 * previous app can't be undone from here. Switching to Talvoran's main app doesn't clear it.
 */
async function resetTranscriptOnHostAppChange(): Promise<void> {
  const [context, hostAppId] = await Promise.all([
    readKeyboardInputContext(),
    keyboardInputService.getHostAppBundleId(),
  ]);
  const lastHostAppId = context?.hostAppBundleId;
  if (hostAppId && lastHostAppId && hostAppId !== lastHostAppId && hostAppId !== TALVORAN_APP_ID) {
    trackedTranscriptActions.resetTrackedTranscript();
  }
}
