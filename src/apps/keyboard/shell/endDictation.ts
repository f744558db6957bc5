import { runBeside } from "../../../foundation/tasks/runBeside";
import { cancelVoiceRecording } from "../../../keyboard-engine/recording/cancelVoiceRecording";
import { microphoneRecorderService } from "../../../services/audio/microphoneRecorderService";
import { microphoneRecorderStateActions } from "../../../services/audio/microphoneRecorderStore";
import { voiceRecorderService } from "../../../services/voice/voiceRecorderService";
import { voiceRecorderStateActions } from "../../../services/voice/voiceRecorderStore";
import { isDictationUnderWay } from "./dictationUnderWay";

/**
 * The keyboard goes: the microphone must not run on unseen, nor a text land in
 * whatever field comes next.
 */
export function endDictation(): void {
  if (isDictationUnderWay()) runBeside(cancelVoiceRecording());
  runBeside(voiceRecorderService.stopService().then(showClosed));
}

/** By now nobody in the keyboard follows the services, and the main app reads what was last told. */
async function showClosed(): Promise<void> {
  await microphoneRecorderStateActions.replaceMicrophoneRecorderState(
    microphoneRecorderService.state,
  );
  await voiceRecorderStateActions.replaceVoiceRecorderState(voiceRecorderService.state);
}
