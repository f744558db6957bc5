import { NavigationContext } from "@react-navigation/native";
import { useCallback, useContext, useSyncExternalStore } from "react";
import { useStaysTrue } from "../hooks/useStaysTrue";

/** For the movement between two pages. A link may also pass through one to another. */
const ARRIVAL = 400;

/** False while another page lies over this one, and until that has left. Outside of pages always true. */
export function useIsPageFocused(): boolean {
  const navigation = useContext(NavigationContext);
  const subscribe = useCallback(
    (change: () => void) => {
      const stops = [
        navigation?.addListener("focus", change),
        navigation?.addListener("blur", change),
      ];
      return () => {
        for (const stop of stops) stop?.();
      };
    },
    [navigation],
  );
  const isFocused = useSyncExternalStore(subscribe, () => navigation?.isFocused() ?? true);
  return !useStaysTrue(!isFocused, ARRIVAL);
}
