import { useCallback, useEffect, useRef, useState } from "react";
import { fireAndForget } from "../../../../../foundation/tasks/fireAndForget";
import { promiseDelay } from "../../../../../foundation/tasks/promiseDelay";
import { type MicrophoneLatencyResult, measureRound, stopRound } from "./measureRound";

export const ROUNDS = 20;

/** One run at a time; whoever leaves the page stops it. */
export function useMicrophoneTest(showLast: () => void) {
  const [results, setResults] = useState<MicrophoneLatencyResult[]>([]);
  const [isRunning, setIsRunning] = useState(false);
  const isWanted = useRef(false);

  const start = async () => {
    isWanted.current = true;
    setResults([]);
    setIsRunning(true);
    for (let round = 1; round <= ROUNDS && isWanted.current; round++) {
      const result = await measureRound(round);
      setResults((before) => [...before, result]);
      if (round === ROUNDS || !isWanted.current) break;
      await promiseDelay(50);
      showLast();
      await promiseDelay(350);
    }
    setIsRunning(false);
  };
  const stop = useCallback(async () => {
    if (!isWanted.current) return;
    isWanted.current = false;
    await stopRound();
  }, []);
  useEffect(() => () => fireAndForget(stop()), [stop]);
  return { results, isRunning, start, stop, clear: () => setResults([]) };
}
