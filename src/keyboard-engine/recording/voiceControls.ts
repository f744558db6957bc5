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
 * function updates the keyboard's state and sends an event to that app.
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

/** Requests the text of the last recording again, or inserts it again if it has already arrived. */
export const retryProcessing = createVoiceControl("onRetryAudioProcessing", "retried", () =>
  voiceRecorderService.retryProcessing(),
);

/**
 * Call this when the keyboard hides: it must never record while it is hidden, and the text must not
 * get into the next field.
 */
export const abandonRecording = createVoiceControl("onCancelVoiceRecording", "discarded", () =>
  voiceRecorderService.abandonDictation(),
);

/** Hides the error notice. A dictation that is still waiting for its text continues. */
export function dismissError(): void {
  const { audioId } = useDictation.getState();
  dispatchDictation("processingUpdated", audioId, {
    errorType: undefined,
    errorDetails: undefined,
  });
  dispatchDictation("reset", audioId);
}
