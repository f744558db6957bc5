import { NavigationContext } from "@react-navigation/native";
import { useCallback, useContext, useSyncExternalStore } from "react";
import { useDelayedFalse } from "../hooks/useDelayedFalse";

/**
 * Duration of the transition between two pages. The delay also skips pages that a link opens only
 * on the way to another page.
 */
const PAGE_TRANSITION_DURATION_MS = 400;

/**
 * Returns false while another page covers this page, and until the transition back has ended.
 * Returns true outside of pages.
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
