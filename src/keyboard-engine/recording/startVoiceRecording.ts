import { ERROR_MESSAGES } from "../../foundation/errorMessages";
import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import {
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "../../foundation/native/stored/voiceEnums";
import { IS_IOS } from "../../foundation/platformConstants";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { t } from "../../i18n/i18n";
import { microphoneRecorderService } from "../../services/audio/microphoneRecorderService";
import {
  beginDictation,
  dispatchDictation,
  isDictationActive,
  useDictation,
} from "../../services/voice/dictation";
import {
  storeKeyboardInputContext,
  storeWithoutText,
} from "../../services/voice/keyboardInputContext";
import { voiceRecorderService } from "../../services/voice/voiceRecorderService";
import { getContextSnapshot } from "../host/contextSnapshot";
import { keyboardInputService } from "../host/keyboardInputService";
import { showNotice } from "../notices/notice";
import { useTrackedTranscriptState } from "../transcript/trackedTranscriptState";
import { transcriptTrackerService } from "../transcript/transcriptTrackerService";
import { readPrerequisites, voiceActivationService } from "./voiceActivationService";
import { cancelRecording } from "./voiceControls";

/** Notes where the words will go and records them, unless something stands in the way. */
export async function startVoiceRecording(
  mode: VoiceSessionModeEnum,
  knownHost: string,
): Promise<void> {
  const id = beginDictation(mode, IS_IOS);
  if (!id) return;
  /** Between the finger and the microphone lie several waits, in which people change their minds. */
  const isWanted = () => {
    const { audioId, status } = useDictation.getState();
    return audioId === id && status === VoiceRecorderStatusEnum.STARTING;
  };
  microphoneRecorderService.prepareRecording();
  const answers = readPrerequisites();
  // What fails is heard of below, unless the start ends before that.
  answers.then(([user, isPermitted]) => {
    if (IS_IOS || !user?.auth || !isPermitted) return;
    fireAndForget(voiceRecorderService.openMicrophone());
  }, ignore);
  const giveUp = (message?: string) => {
    if (!isWanted()) return;
    fireAndForget(cancelRecording());
    if (message) showNotice({ kind: "error", message: t(message) });
  };
  try {
    // A field may leave between the tap and here, as when its page closes.
    const field = await keyboardInputService.getInputContext().catch(() => null);
    if (!field) return giveUp(ERROR_MESSAGES.SOMETHINGS_NOT_RIGHT);
    const context = contextFor(field, mode, knownHost);
    if (!context) return giveUp();
    const { contextSnapshot } = await transcriptTrackerService.parsePendingSnapshot(
      getContextSnapshot(context),
    );
    if (!dispatchDictation("placed", id, { field: { ...context, ...contextSnapshot } })) return;
    // Whoever records reads it after that, but not before: the user speaks already.
    const isStored = storeKeyboardInputContext(context);
    isStored.catch(ignore);
    deleteTextAfterStart(context);
    if (IS_IOS) await isStored;
    if (mode === VoiceSessionModeEnum.COMMAND && !context.selectedText?.trim()) {
      return giveUp(ERROR_MESSAGES.CAPTURE_SELECTED_FAILED);
    }
    const result = await voiceActivationService.activateVoiceRecorder(context, isWanted, answers);
    if (result.notice && isWanted()) showNotice(result.notice);
    if (!result.isEnableAudio) giveUp();
    await isStored;
  } catch (error) {
    giveUp(ERROR_MESSAGES.SOMETHINGS_NOT_RIGHT);
    throw error;
  }
}

const ignore = () => {};

/**
 * Deletes the host app's text as soon as the recording runs, or comes to nothing: it is read
 * only at the start. On iOS the main app reads it, and the keyboard can't tell when.
 */
function deleteTextAfterStart(context: KeyboardInputContext): void {
  const stop = useDictation.subscribe((now) => {
    if (IS_IOS ? isDictationActive(now) : now.status === VoiceRecorderStatusEnum.STARTING) return;
    stop();
    fireAndForget(storeWithoutText(context));
  });
}

/** What the dictation is told of the field, or null when there is nothing that could be rewritten. */
function contextFor(
  field: KeyboardInputContext,
  mode: VoiceSessionModeEnum,
  knownHost: string,
): KeyboardInputContext | null {
  const context: KeyboardInputContext = {
    ...field,
    hostAppBundleId: field.hostAppBundleId || knownHost,
    voiceSessionMode: mode,
  };
  if (mode !== VoiceSessionModeEnum.COMMAND) return context;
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
