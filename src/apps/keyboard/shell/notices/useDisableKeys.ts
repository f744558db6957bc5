import { useEffect } from "react";
import { useGestureInfoStore } from "../gestureInfo";

/**
 * Disables the keys while the component is mounted. Keys react to native touch events, which a view
 * above them can't intercept.
 */
export function useDisableKeys(): void {
  const { setDisabled } = useGestureInfoStore().getState();
  useEffect(() => {
    setDisabled(true);
    return () => setDisabled(false);
  }, [setDisabled]);
}
