import { useRef } from "react";
import { View, type ViewProps } from "react-native";
import { useSwipeTouchLock } from "../../shell/useSwipeTouchLock";
import { TouchTargetListContext } from "./useTouchTarget";

/**
 * Container for a list of candidates, syllables or symbols. Swiping on it scrolls the list instead
 * of changing the page.
 */
export function TouchTargetList(props: ViewProps) {
  const viewRef = useRef<View>(null);
  const { touchLockHandlers } = useSwipeTouchLock();
  return (
    <TouchTargetListContext value={viewRef}>
      <View ref={viewRef} {...touchLockHandlers} {...props} />
    </TouchTargetListContext>
  );
}
