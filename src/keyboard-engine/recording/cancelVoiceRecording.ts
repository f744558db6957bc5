import { darwinEventBusService } from "../../foundation/darwinEventBusService";
import { VoiceRecorderStatusEnum } from "../../foundation/native/stored/voiceEnums";
import { useVoiceRecorderState } from "../../services/voice/voiceRecorderStore";
import { voidStart } from "./recordingStart";
import { restSpeechMode } from "./restSpeechMode";

/** The keyboard is at rest at once, whatever the dictation that this ends is doing. */
export async function cancelVoiceRecording(): Promise<void> {
  voidStart();
  useVoiceRecorderState.setState(
    { timestamp: Date.now(), status: VoiceRecorderStatusEnum.IDLE },
    true,
  );
  restSpeechMode();
  await darwinEventBusService.emit("onCancelVoiceRecording");
}
