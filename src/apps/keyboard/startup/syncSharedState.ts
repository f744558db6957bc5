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

/** Brings this app's records up to date at every showing. None waits for another, and one that fails keeps its old values. */
export function syncSharedState(): void {
  publishVoiceRecorderState();
  fireAndForget(resetTranscriptOnAppChange());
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

/** What was written in another app cannot be taken back here. */
async function resetTranscriptOnAppChange(): Promise<void> {
  const [context, hostAppId] = await Promise.all([
    readKeyboardInputContext(),
    keyboardInputService.getHostAppBundleId(),
  ]);
  const lastHostAppId = context?.hostAppBundleId;
  if (hostAppId && lastHostAppId && hostAppId !== lastHostAppId && hostAppId !== TALVORAN_APP_ID) {
    trackedTranscriptActions.resetTrackedTranscript();
  }
}
