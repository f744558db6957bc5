import { type BusEvent, darwinEventBusService } from "../../foundation/darwinEventBusService";
import { IS_IOS } from "../../foundation/platformConstants";
import {
  type DictationEvent,
  dispatchDictation,
  useDictation,
} from "../../services/voice/dictation";
import { voiceRecorderService } from "../../services/voice/voiceRecorderService";

/** On iOS the main app records: it is asked on the bus, and tells later what it has done. */
const control =
  (event: BusEvent, step: DictationEvent, act: () => Promise<unknown>) => async () => {
    if (!IS_IOS) {
      await act();
      return;
    }
    dispatchDictation(step, useDictation.getState().audioId);
    await darwinEventBusService.emit(event);
  };

export const stopRecording = control("onStopVoiceRecording", "stopped", () =>
  voiceRecorderService.stopRecording(),
);

/** Whatever the dictation is doing, also when it has only been asked for. */
export const cancelRecording = control("onCancelVoiceRecording", "dropped", () =>
  voiceRecorderService.stopService(),
);

/** Asks again for the text of the last recording, which goes where it was meant to go. */
export const retryProcessing = control("onRetryAudioProcessing", "retried", () =>
  voiceRecorderService.retryProcessing(),
);

/** The keyboard goes: nobody may be heard unseen, nor a text land in whatever field comes next. */
export const abandonRecording = control("onCancelVoiceRecording", "dropped", () =>
  voiceRecorderService.leave(),
);

/** Takes its notice away. Of a text that is still awaited, nothing else goes. */
export function forgetError(): void {
  const { audioId } = useDictation.getState();
  dispatchDictation("awaited", audioId, { errorType: undefined, errorDetails: undefined });
  dispatchDictation("rested", audioId);
}
