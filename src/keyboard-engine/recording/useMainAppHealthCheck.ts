import { useEffect } from "react";
import { darwinEventBusService } from "../../foundation/darwinEventBusService";
import { IS_IOS } from "../../foundation/platformConstants";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import {
  dispatchDictation,
  useDictation,
  useIsDictationActive,
} from "../../services/voice/dictation";

const PING_INTERVAL_MS = 2000;
const PING_TIMEOUT_MS = 1000;

/**
 * Discards the dictation if iOS has terminated the main app. On iOS, the main app records the
 * audio, so the transcript would never arrive.
 */
export function useMainAppHealthCheck(): void {
  const isDictating = useIsDictationActive();
  useEffect(() => {
    if (!IS_IOS || !isDictating) return;
    let isMounted = true;
    const checkMainApp = async () => {
      const { success } = await darwinEventBusService.pingApp("main", { timeout: PING_TIMEOUT_MS });
      if (!success && isMounted) dispatchDictation("discarded", useDictation.getState().audioId);
    };
    const timer = setInterval(() => fireAndForget(checkMainApp()), PING_INTERVAL_MS);
    return () => {
      isMounted = false;
      clearInterval(timer);
    };
  }, [isDictating]);
}
