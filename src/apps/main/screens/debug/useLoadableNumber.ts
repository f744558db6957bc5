import { useCallback, useEffect, useState } from "react";
import { AppState } from "react-native";
import { reportFailure } from "../../../../foundation/errorReporting";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";
import type { LoadableNumber } from "./fileSize";

/**
 * Loads a number when the component is mounted, and again when `reload` is called. If loading
 * fails, the number is 0.
 */
export function useLoadableNumber(
  load: (signal: AbortSignal) => Promise<number>,
  { reloadOnForeground = false } = {},
): [value: LoadableNumber, reload: () => void] {
  const [value, setValue] = useState<LoadableNumber>(null);
  const [loadCount, setLoadCount] = useState(0);
  const latestLoad = useLatestRef(load);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new `loadCount` loads the number again
  useEffect(() => {
    const abortController = new AbortController();
    const loadValue = async () => {
      const loadedValue = await latestLoad.current(abortController.signal).catch((error) => {
        reportFailure("A number on the Debug screen couldn't be loaded:", error);
        return 0;
      });
      if (!abortController.signal.aborted) setValue(loadedValue);
    };
    fireAndForget(loadValue());
    return () => abortController.abort();
  }, [loadCount, latestLoad]);
  const reload = useCallback(() => setLoadCount((previous) => previous + 1), []);
  useEffect(() => {
    if (!reloadOnForeground) return;
    const subscription = AppState.addEventListener("change", (state) => {
      if (state === "active") reload();
    });
    return () => subscription.remove();
  }, [reloadOnForeground, reload]);
  return [value, reload];
}
