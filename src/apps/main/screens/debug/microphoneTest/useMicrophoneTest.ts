import { useCallback, useEffect, useRef, useState } from "react";
import { fireAndForget } from "../../../../../foundation/tasks/fireAndForget";
import { promiseDelay } from "../../../../../foundation/tasks/promiseDelay";
import { type MicrophoneLatencyResult, measureLatency, stopMeasuring } from "./measureLatency";

export const ROUND_COUNT = 20;

/**
 * Measures the latency of the microphone in several rounds. Stops when the component is unmounted.
 */
export function useMicrophoneTest(onResultAdded: () => void) {
  const [results, setResults] = useState<MicrophoneLatencyResult[]>([]);
  const [isRunning, setIsRunning] = useState(false);
  const shouldContinueRef = useRef(false);

  const start = async () => {
    shouldContinueRef.current = true;
    setResults([]);
    setIsRunning(true);
    for (let round = 1; round <= ROUND_COUNT && shouldContinueRef.current; round++) {
      const result = await measureLatency(round);
      setResults((previous) => [...previous, result]);
      if (round === ROUND_COUNT || !shouldContinueRef.current) break;
      await promiseDelay(50);
      onResultAdded();
      await promiseDelay(350);
    }
    setIsRunning(false);
  };
  const stop = useCallback(async () => {
    if (!shouldContinueRef.current) return;
    shouldContinueRef.current = false;
    await stopMeasuring();
  }, []);
  useEffect(() => () => fireAndForget(stop()), [stop]);
  return { results, isRunning, start, stop, clear: () => setResults([]) };
}
