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
  storeContextWithoutText,
  storeKeyboardInputContext,
} from "../../services/voice/keyboardInputContext";
import { voiceRecorderService } from "../../services/voice/voiceRecorderService";
import { getContextSnapshot } from "../host/contextSnapshot";
import { keyboardInputService } from "../host/keyboardInputService";
import { showNotice } from "../notices/notice";
import { useTrackedTranscriptState } from "../transcript/trackedTranscriptState";
import { transcriptTrackerService } from "../transcript/transcriptTrackerService";
import { readRecordingPrerequisites, voiceActivationService } from "./voiceActivationService";
import { cancelRecording } from "./voiceControls";

/**
 * Starts a dictation into the focused text field. If something prevents it, usually shows a notice
 * or opens the main app.
 */
export async function startVoiceRecording(
  mode: VoiceSessionModeEnum,
  knownHostAppId: string,
): Promise<void> {
  const startedAudioId = beginDictation(mode, IS_IOS);
  if (!startedAudioId) return;
  /**
   * Returns whether this dictation is still starting. The steps between the tap and the start of
   * the recording take time, so the user may have cancelled it.
   */
  const isStillStarting = () => {
    const { audioId, status } = useDictation.getState();
    return audioId === startedAudioId && status === VoiceRecorderStatusEnum.STARTING;
  };
  microphoneRecorderService.preloadRecorderOptions();
  const prerequisites = readRecordingPrerequisites();
  // Ignore errors here, because `activateVoiceRecorder` awaits the same promise and reports them.
  prerequisites.then(([user, isPermitted]) => {
    if (IS_IOS || !user?.auth || !isPermitted) return;
    fireAndForget(voiceRecorderService.openMicrophone());
  }, ignoreError);
  const cancelStart = (message?: string) => {
    if (!isStillStarting()) return;
    fireAndForget(cancelRecording());
    if (message) showNotice({ kind: "error", message: t(message) });
  };
  try {
    // Reading fails if the field has lost the focus since the tap, for example because the user has
    // left the screen.
    const field = await keyboardInputService.getInputContext().catch(() => null);
    if (!field) return cancelStart(ERROR_MESSAGES.SOMETHINGS_NOT_RIGHT);
    const context = createDictationContext(field, mode, knownHostAppId);
    if (!context) return cancelStart();
    const { contextSnapshot } = await transcriptTrackerService.parsePendingSnapshot(
      getContextSnapshot(context),
    );
    if (
      !dispatchDictation("fieldIdentified", startedAudioId, {
        field: { ...context, ...contextSnapshot },
      })
    )
      return;
    // On Android, record without waiting for the storage, because the user is already speaking.
    // Storage calls run in order, so a later read returns this context.
    const contextStored = storeKeyboardInputContext(context);
    contextStored.catch(ignoreError);
    deleteStoredTextAfterStart(context);
    if (IS_IOS) await contextStored;
    if (mode === VoiceSessionModeEnum.COMMAND && !context.selectedText?.trim()) {
      return cancelStart(ERROR_MESSAGES.CAPTURE_SELECTED_FAILED);
    }
    const result = await voiceActivationService.activateVoiceRecorder(
      context,
      isStillStarting,
      prerequisites,
    );
    if (result.notice && isStillStarting()) showNotice(result.notice);
    if (!result.isEnableAudio) cancelStart();
    await contextStored;
  } catch (error) {
    cancelStart(ERROR_MESSAGES.SOMETHINGS_NOT_RIGHT);
    throw error;
  }
}

const ignoreError = () => {};

/**
 * Deletes the host app's text from storage when it is no longer needed. On Android, it is read only
 * when a recording starts. On iOS, the main app may read it at any time, so it is kept until the
 * dictation ends.
 */
function deleteStoredTextAfterStart(context: KeyboardInputContext): void {
  const unsubscribe = useDictation.subscribe((dictation) => {
    if (
      IS_IOS ? isDictationActive(dictation) : dictation.status === VoiceRecorderStatusEnum.STARTING
    )
      return;
    unsubscribe();
    fireAndForget(storeContextWithoutText(context));
  });
}

/**
 * Returns the field's context for the dictation. For a rewrite, returns null if there is no text to
 * rewrite, or while the progress of an undo or redo is displayed.
 */
function createDictationContext(
  field: KeyboardInputContext,
  mode: VoiceSessionModeEnum,
  knownHostAppId: string,
): KeyboardInputContext | null {
  const context: KeyboardInputContext = {
    ...field,
    hostAppBundleId: field.hostAppBundleId || knownHostAppId,
    voiceSessionMode: mode,
  };
  if (mode !== VoiceSessionModeEnum.COMMAND) return context;
  const { isUndoing, isRedoing } = useTrackedTranscriptState.getState();
  if (isUndoing || isRedoing) return null;
  if (context.selectedText) return context;
  // Without a selection, the spoken instruction applies to the last transcript or rewrite that
  // hasn't been undone.
  const lastSnapshot = transcriptTrackerService.getCurrentContextAction()?.afterSnapshot;
  if (!lastSnapshot) return null;
  const { selectedText, textBeforeCursor, textAfterCursor } = lastSnapshot;
  const cursorPosition = textBeforeCursor.length;
  return { ...context, selectedText, textBeforeCursor, textAfterCursor, cursorPosition };
}
