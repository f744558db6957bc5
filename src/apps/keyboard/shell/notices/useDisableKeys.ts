import { useEffect } from "react";
import { useGestureInfoStore } from "../gestureInfo";

/** Keys hear the phone's raw touches, which no view over them can hold back. */
export function useDisableKeys(): void {
  const { setDisabled } = useGestureInfoStore().getState();
  useEffect(() => {
    setDisabled(true);
    return () => setDisabled(false);
  }, [setDisabled]);
}
