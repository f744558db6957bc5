import { useEffect } from "react";
import { darwinEventBusService } from "../../foundation/darwinEventBusService";
import { VoiceRecorderStatusEnum } from "../../foundation/native/stored/voiceEnums";
import { IS_IOS } from "../../foundation/platformConstants";
import { runBeside } from "../../foundation/tasks/runBeside";
import { useVoiceRecorderState } from "../../services/voice/voiceRecorderStore";
import { restSpeechMode } from "./restSpeechMode";

const { IDLE, RECORDING, PROCESSING } = VoiceRecorderStatusEnum;

const INTERVAL = 2000;
const TIMEOUT = 1000;

/** On iOS the main app records. Once the system has ended it, no text will come. */
export function useMainAppWatch(): void {
  const isRunning = useVoiceRecorderState(
    ({ status }) => status === RECORDING || status === PROCESSING,
  );
  useEffect(() => {
    if (!IS_IOS || !isRunning) return;
    let isWatching = true;
    const look = async () => {
      const { success } = await darwinEventBusService.pingApp("main", { timeout: TIMEOUT });
      if (success || !isWatching) return;
      useVoiceRecorderState.setState({ timestamp: Date.now(), status: IDLE }, true);
      restSpeechMode();
    };
    const timer = setInterval(() => runBeside(look()), INTERVAL);
    return () => {
      isWatching = false;
      clearInterval(timer);
    };
  }, [isRunning]);
}
