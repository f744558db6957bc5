import { type BusEvent, darwinEventBusService } from "../../foundation/darwinEventBusService";
import { IS_IOS } from "../../foundation/platformConstants";
import {
  type DictationEvent,
  dispatchDictation,
  useDictation,
} from "../../services/voice/dictation";
import { voiceRecorderService } from "../../services/voice/voiceRecorderService";

/**
 * Creates a function that controls the current dictation. On iOS, the main app records, so the
 * function only updates the keyboard's state and sends an event to the main app.
 */
const createVoiceControl =
  (busEvent: BusEvent, dictationEvent: DictationEvent, callService: () => Promise<unknown>) =>
  async () => {
    if (!IS_IOS) {
      await callService();
      return;
    }
    dispatchDictation(dictationEvent, useDictation.getState().audioId);
    await darwinEventBusService.emit(busEvent);
  };

export const stopRecording = createVoiceControl("onStopVoiceRecording", "recordingStopped", () =>
  voiceRecorderService.stopRecording(),
);

/** Cancels the dictation in any state, even while it is still starting. */
export const cancelRecording = createVoiceControl("onCancelVoiceRecording", "discarded", () =>
  voiceRecorderService.stopService(),
);

/**
 * Requests the transcript of the last recording again. If it has already arrived, tries again to
 * insert it.
 */
export const retryProcessing = createVoiceControl("onRetryAudioProcessing", "retried", () =>
  voiceRecorderService.retryProcessing(),
);

/**
 * Discards the dictation when the keyboard is hidden, because a hidden keyboard must never record,
 * and the transcript must not be inserted into another field.
 */
export const cancelDictationOnKeyboardHide = createVoiceControl(
  "onCancelVoiceRecording",
  "discarded",
  () => voiceRecorderService.cancelDictationOnKeyboardHide(),
);

/**
 * Hides the error notice. If the keyboard is still waiting for a transcript, the dictation
 * continues.
 */
export function dismissError(): void {
  const { audioId } = useDictation.getState();
  dispatchDictation("processingUpdated", audioId, {
    errorType: undefined,
    errorDetails: undefined,
  });
  dispatchDictation("reset", audioId);
}
