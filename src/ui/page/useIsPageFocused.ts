import { NavigationContext } from "@react-navigation/native";
import { useCallback, useContext, useSyncExternalStore } from "react";
import { useDelayedFalse } from "../hooks/useDelayedFalse";

/**
 * Duration of the transition between two pages. This delay also skips pages that open only briefly
 * while a deep link is navigating to another page.
 */
const PAGE_TRANSITION_DURATION_MS = 400;

/**
 * Returns whether the current page is focused. When the user returns to the page, the result
 * changes to true only after the transition has ended. Outside of pages, the result is always true.
 */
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
