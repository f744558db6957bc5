import { type BusEvent, darwinEventBusService } from "../../foundation/darwinEventBusService";
import { IS_IOS } from "../../foundation/platformConstants";
import {
  type DictationEvent,
  dispatchDictation,
  useDictation,
} from "../../services/voice/dictation";
import { voiceRecorderService } from "../../services/voice/voiceRecorderService";

/** On iOS the main app records: it is asked on the bus, and tells later what it has done. */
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

/** Whatever the dictation is doing, also when it has only been asked for. */
export const cancelRecording = createVoiceControl("onCancelVoiceRecording", "discarded", () =>
  voiceRecorderService.stopService(),
);

/** Asks again for the text of the last recording, which goes where it was meant to go. */
export const retryProcessing = createVoiceControl("onRetryAudioProcessing", "retried", () =>
  voiceRecorderService.retryProcessing(),
);

/** The keyboard goes: nobody may be heard unseen, nor a text land in whatever field comes next. */
export const abandonRecording = createVoiceControl("onCancelVoiceRecording", "discarded", () =>
  voiceRecorderService.abandonDictation(),
);

/** Takes its notice away. Of a text that is still awaited, nothing else goes. */
export function dismissError(): void {
  const { audioId } = useDictation.getState();
  dispatchDictation("processingUpdated", audioId, {
    errorType: undefined,
    errorDetails: undefined,
  });
  dispatchDictation("reset", audioId);
}
