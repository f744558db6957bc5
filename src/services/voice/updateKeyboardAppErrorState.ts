import { darwinEventBusService } from "../../foundation/darwinEventBusService";
import {
  VoiceRecorderErrorTypeEnum,
  VoiceRecorderStatusEnum,
} from "../../foundation/native/stored/voiceEnums";
import { voiceRecorderStateActions } from "./voiceRecorderStore";

const MICROPHONE_IN_USE = -30002;

/** Lets the keyboard show that the main app could not use the microphone. */
export async function updateKeyboardAppErrorState(message: string): Promise<void> {
  await voiceRecorderStateActions.storeVoiceRecorderState({
    errorType: VoiceRecorderErrorTypeEnum.AUDIO_FAILED,
    errorDetails: { code: MICROPHONE_IN_USE, message },
    status: VoiceRecorderStatusEnum.ERROR,
  });
  await darwinEventBusService.emit("onVoiceRecorderStateUpdate");
}
