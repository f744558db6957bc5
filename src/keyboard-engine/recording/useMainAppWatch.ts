import { useEffect } from "react";
import { darwinEventBusService } from "../../foundation/darwinEventBusService";
import { IS_IOS } from "../../foundation/platformConstants";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import {
  dispatchDictation,
  useDictation,
  useIsDictationActive,
} from "../../services/voice/dictation";

const INTERVAL = 2000;
const TIMEOUT = 1000;

/** On iOS the main app records. Once the system has ended it, no text will come. */
export function useMainAppWatch(): void {
  const isRunning = useIsDictationActive();
  useEffect(() => {
    if (!IS_IOS || !isRunning) return;
    let isWatching = true;
    const look = async () => {
      const { success } = await darwinEventBusService.pingApp("main", { timeout: TIMEOUT });
      if (!success && isWatching) dispatchDictation("dropped", useDictation.getState().audioId);
    };
    const timer = setInterval(() => fireAndForget(look()), INTERVAL);
    return () => {
      isWatching = false;
      clearInterval(timer);
    };
  }, [isRunning]);
}
