import { useRef } from "react";
import { View, type ViewProps } from "react-native";
import { useSwipeTouchLock } from "../../shell/useSwipeTouchLock";
import { TouchTargetListContext } from "./useTouchTarget";

/** Around a list of what is offered. A finger on it scrolls, and turns no page. */
export function TouchTargetList(props: ViewProps) {
  const viewRef = useRef<View>(null);
  const { touchLockHandlers } = useSwipeTouchLock();
  return (
    <TouchTargetListContext value={viewRef}>
      <View ref={viewRef} {...touchLockHandlers} {...props} />
    </TouchTargetListContext>
  );
}
