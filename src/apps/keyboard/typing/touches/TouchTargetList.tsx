import { useRef } from "react";
import { View, type ViewProps } from "react-native";
import { useSwipeTouchLock } from "../../shell/useSwipeTouchLock";
import { OfferListContext } from "./useTouchTarget";

/** Around a list of what is offered. A finger on it scrolls, and turns no page. */
export function TouchTargetList(props: ViewProps) {
  const view = useRef<View>(null);
  const { touchLockHandlers } = useSwipeTouchLock();
  return (
    <OfferListContext value={view}>
      <View ref={view} {...touchLockHandlers} {...props} />
    </OfferListContext>
  );
}
