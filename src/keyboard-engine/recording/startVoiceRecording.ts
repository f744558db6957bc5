import { ERROR_MESSAGES } from "../../foundation/errorMessages";
import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import {
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "../../foundation/native/stored/voiceEnums";
import { IS_IOS } from "../../foundation/platformConstants";
import { runBeside } from "../../foundation/tasks/runBeside";
import { t } from "../../i18n/i18n";
import { microphoneRecorderService } from "../../services/audio/microphoneRecorderService";
import { storeKeyboardInputContext } from "../../services/voice/keyboardInputContext";
import { voiceRecorderService } from "../../services/voice/voiceRecorderService";
import { useVoiceRecorderState } from "../../services/voice/voiceRecorderStore";
import { keyboardInputService } from "../host/keyboardInputService";
import { showNotice } from "../notices/notice";
import { trackedTranscriptActions } from "../transcript/trackedTranscriptActions";
import { useTrackedTranscriptState } from "../transcript/trackedTranscriptState";
import { transcriptTrackerService } from "../transcript/transcriptTrackerService";
import { cancelVoiceRecording } from "./cancelVoiceRecording";
import { beginStart, voidStart } from "./recordingStart";
import { restSpeechMode } from "./restSpeechMode";
import { TranscriptionModeEnum } from "./speechModeState";
import { askPhone, voiceActivationService } from "./voiceActivationService";

const SESSION_MODES: Record<TranscriptionModeEnum, VoiceSessionModeEnum> = {
  [TranscriptionModeEnum.DICTATION]: VoiceSessionModeEnum.TRANSCRIPT,
  [TranscriptionModeEnum.TRANSLATION]: VoiceSessionModeEnum.TRANSLATION,
  [TranscriptionModeEnum.REWRITE]: VoiceSessionModeEnum.COMMAND,
};

/**
 * Notes where the words will go and asks for the recording. Refused for
 * whatever reason, it leaves the voice controls at rest.
 */
export async function startVoiceRecording(
  mode: TranscriptionModeEnum,
  knownHost: string,
): Promise<void> {
  const isWanted = beginStart();
  const before = useVoiceRecorderState.getState();
  microphoneRecorderService.prepareRecording();
  const answers = askPhone();
  // What fails is heard of below, unless the start ends before that.
  answers.then(([user, isPermitted]) => {
    if (IS_IOS || !user?.auth || !isPermitted) return;
    runBeside(voiceRecorderService.openMicrophone(isWanted));
  }, ignore);
  try {
    const context = await readContext(mode, knownHost);
    if (!isWanted()) return;
    if (!context) {
      giveUp();
      return;
    }
    await trackedTranscriptActions.updatePendingSnapshot(context);
    // Whoever records reads it after that, but not before: the user speaks already.
    const isStored = storeKeyboardInputContext(context);
    isStored.catch(ignore);
    if (IS_IOS) await isStored;
    if (!isWanted()) return;
    if (mode === TranscriptionModeEnum.REWRITE && !context.selectedText?.trim()) {
      runBeside(cancelVoiceRecording());
      showNotice({ kind: "error", message: t(ERROR_MESSAGES.CAPTURE_SELECTED_FAILED) });
      return;
    }

    const result = await voiceActivationService.activateVoiceRecorder(context, isWanted, answers);
    if (!isWanted()) return;
    if (result.notice) showNotice(result.notice);
    if (!result.isEnableAudio) giveUp();
    // The session may have told its own state already.
    else if (useVoiceRecorderState.getState() === before) showStarting();
    await isStored;
  } catch (error) {
    if (isWanted()) {
      runBeside(cancelVoiceRecording());
      showNotice({ kind: "error", message: t(ERROR_MESSAGES.SOMETHINGS_NOT_RIGHT) });
    }
    throw error;
  }
}

/** Nobody will record, and the microphone may have opened already. */
function giveUp(): void {
  voidStart();
  restSpeechMode();
  if (!IS_IOS) runBeside(voiceRecorderService.closeMicrophone());
}

const ignore = () => {};

function showStarting(): void {
  useVoiceRecorderState.setState(
    { timestamp: Date.now(), status: VoiceRecorderStatusEnum.STARTING },
    true,
  );
}

/** The host's field, or null when there is nothing that could be rewritten. */
async function readContext(
  mode: TranscriptionModeEnum,
  knownHost: string,
): Promise<KeyboardInputContext | null> {
  const field = await keyboardInputService.getInputContext();
  const context: KeyboardInputContext = {
    ...field,
    hostAppBundleId: field.hostAppBundleId || knownHost,
    voiceSessionMode: SESSION_MODES[mode],
  };
  if (mode !== TranscriptionModeEnum.REWRITE) return context;
  const { isUndoing, isRedoing } = useTrackedTranscriptState.getState();
  if (isUndoing || isRedoing) return null;
  if (context.selectedText) return context;
  // Without a selection the instruction is for what the keyboard wrote last.
  const last = transcriptTrackerService.getCurrentContextAction()?.afterSnapshot;
  if (!last) return null;
  const { selectedText, textBeforeCursor, textAfterCursor } = last;
  const cursorPosition = textBeforeCursor.length;
  return { ...context, selectedText, textBeforeCursor, textAfterCursor, cursorPosition };
}
