import { useCallback, useEffect, useState } from "react";
import { AppState } from "react-native";
import { reportFailure } from "../../../../foundation/errorReporting";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";
import type { Figure } from "./sizes";

/** Read when the card appears; a figure that cannot be read is 0. */
export function useFigure(
  read: (signal: AbortSignal) => Promise<number>,
  { onReturn = false } = {},
): [figure: Figure, refresh: () => void] {
  const [figure, setFigure] = useState<Figure>(null);
  const [run, setRun] = useState(0);
  const latest = useLatestRef(read);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each run reads anew
  useEffect(() => {
    const reading = new AbortController();
    const show = async () => {
      const value = await latest.current(reading.signal).catch((error) => {
        reportFailure("A figure of the workshop cannot be read:", error);
        return 0;
      });
      if (!reading.signal.aborted) setFigure(value);
    };
    fireAndForget(show());
    return () => reading.abort();
  }, [run, latest]);
  const refresh = useCallback(() => setRun((before) => before + 1), []);
  useEffect(() => {
    if (!onReturn) return;
    const subscription = AppState.addEventListener("change", (state) => {
      if (state === "active") refresh();
    });
    return () => subscription.remove();
  }, [onReturn, refresh]);
  return [figure, refresh];
}
