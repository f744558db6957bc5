import { TALVORAN_APP_ID, TALVORAN_BUILD_ENV } from "../../../foundation/configConstants";
import { VoiceRecorderStatusEnum } from "../../../foundation/native/stored/voiceEnums";
import { appDebugSettingsActions } from "../../../foundation/state/appDebugSettings";
import { appOnboardingStateActions } from "../../../foundation/state/appOnboardingState";
import { sharedLocalSettingsActions } from "../../../foundation/state/sharedLocalSettings";
import { runBeside } from "../../../foundation/tasks/runBeside";
import { syncInterfaceLanguageTag } from "../../../i18n/interfaceLanguageChoice";
import { syncKeyboardSettingsAtShowing } from "../../../input-methods/settings/keyboardSettingsState";
import { keyboardInputService } from "../../../keyboard-engine/host/keyboardInputService";
import {
  InteractionModeEnum,
  speechModeActions,
  TranscriptionModeEnum,
} from "../../../keyboard-engine/recording/speechModeState";
import { trackedTranscriptActions } from "../../../keyboard-engine/transcript/trackedTranscriptActions";
import { userInfoActions } from "../../../services/account/userInfoState";
import { importantNotificationActions } from "../../../services/voice/importantNotificationStore";
import { readKeyboardInputContext } from "../../../services/voice/keyboardInputContext";
import {
  useVoiceRecorderState,
  voiceRecorderStateActions,
} from "../../../services/voice/voiceRecorderStore";

/** Brings this app's records up to date at every showing. None waits for another, and one that fails keeps its old values. */
export function startSyncs(): void {
  runBeside(settleVoiceState());
  runBeside(sharedLocalSettingsActions.syncSharedLocalSettings());
  runBeside(syncInterfaceLanguageTag());
  runBeside(appOnboardingStateActions.syncAppOnboardingState());
  runBeside(importantNotificationActions.syncImportantNotification());
  runBeside(userInfoActions.getUserInfo());
  if (TALVORAN_BUILD_ENV !== "prod") {
    runBeside(appDebugSettingsActions.syncAppDebugSettings());
  }
  runBeside(syncKeyboardSettingsAtShowing());
}

/** A keyboard that has just appeared has no dictation running, whatever was left behind. */
async function settleVoiceState(): Promise<void> {
  const shownAt = Date.now();
  // A quick finger may begin a new one while this still reads.
  const isNew = () => useVoiceRecorderState.getState().timestamp >= shownAt;
  const { status } = await voiceRecorderStateActions.syncVoiceRecorderState();
  const context = await readKeyboardInputContext();
  if (!isNew()) settleSpeechMode(status);

  const host = await keyboardInputService.getHostAppBundleId();
  const lastHost = context?.hostAppBundleId;
  // What was written in another app cannot be taken back here.
  if (host && lastHost && host !== lastHost && host !== TALVORAN_APP_ID) {
    trackedTranscriptActions.resetTrackedTranscript();
  }
  if (!isNew()) await voiceRecorderStateActions.resetVoiceRecorderState();
}

function settleSpeechMode(status: VoiceRecorderStatusEnum): void {
  const { interactionMode } = speechModeActions.getSpeechModeState();
  if (status === VoiceRecorderStatusEnum.IDLE) {
    speechModeActions.updateSpeechMode({
      transcriptionMode: TranscriptionModeEnum.DICTATION,
      interactionMode: InteractionModeEnum.IDLE,
    });
    trackedTranscriptActions.updateTrackedTranscript({ pendingSnapshot: undefined });
  } else if (
    status === VoiceRecorderStatusEnum.RECORDING &&
    interactionMode === InteractionModeEnum.IDLE
  ) {
    speechModeActions.updateSpeechMode({ interactionMode: InteractionModeEnum.HANDS_FREE });
  }
}
