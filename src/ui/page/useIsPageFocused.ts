import { NavigationContext } from "@react-navigation/native";
import { useCallback, useContext, useSyncExternalStore } from "react";
import { useDelayedFalse } from "../hooks/useDelayedFalse";

/** For the movement between two pages. A link may also pass through one to another. */
const PAGE_TRANSITION_DURATION_MS = 400;

/** False while another page lies over this one, and until that has left. Outside of pages always true. */
export function useIsPageFocused(): boolean {
  const navigation = useContext(NavigationContext);
  const subscribe = useCallback(
    (onChange: () => void) => {
      const unsubscribers = [
        navigation?.addListener("focus", onChange),
        navigation?.addListener("blur", onChange),
      ];
      return () => {
        for (const unsubscribe of unsubscribers) unsubscribe?.();
      };
    },
    [navigation],
  );
  const isFocused = useSyncExternalStore(subscribe, () => navigation?.isFocused() ?? true);
  return !useDelayedFalse(!isFocused, PAGE_TRANSITION_DURATION_MS);
}
