import { darwinEventBusService } from "../../foundation/darwinEventBusService";
import {
  VoiceRecorderErrorTypeEnum,
  VoiceRecorderStatusEnum,
} from "../../foundation/native/stored/voiceEnums";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";
import { readVoiceRecorderState } from "./voiceRecorderStore";

const MICROPHONE_IN_USE_CODE = -30002;

/** Makes the keyboard display an error when the main app can't use the microphone. */
export async function updateKeyboardAppErrorState(message: string): Promise<void> {
  await sharedStorageService.setItem("voiceRecorderState", {
    ...(await readVoiceRecorderState()),
    timestamp: Date.now(),
    errorType: VoiceRecorderErrorTypeEnum.AUDIO_FAILED,
    errorDetails: { code: MICROPHONE_IN_USE_CODE, message },
    status: VoiceRecorderStatusEnum.ERROR,
  });
  await darwinEventBusService.emit("onVoiceRecorderStateUpdate");
}
