import { useEffect } from "react";
import { useGestureInfoStore } from "../gestureInfo";

/**
 * Disables the keys while the component is mounted. Covering the keys with a view isn't enough,
 * because they respond to native touch events.
 */
export function useDisableKeysWhileMounted(): void {
  const { setDisabled } = useGestureInfoStore().getState();
  useEffect(() => {
    setDisabled(true);
    return () => setDisabled(false);
  }, [setDisabled]);
}
