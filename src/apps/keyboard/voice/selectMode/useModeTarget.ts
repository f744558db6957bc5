import { useEffect, useRef } from "react";
import type { View } from "react-native";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";
import type { GestureInfo } from "../../shell/gestureInfo";
import { useGestureHandler } from "../useGestureHandler";

export interface ModeTargetProps {
  /**
   * Whether this target (a mode or the cancel area) is selected. It stays selected until the finger
   * reaches another target.
   */
  isPressed: boolean;
  onTouchIn(): void;
  onTouchRelease(): void;
}

/**
 * Detects when the finger that is holding the voice button moves over this target or lifts there.
 */
export function useModeTarget(
  { isPressed, onTouchIn, onTouchRelease }: ModeTargetProps,
  checkInComponent: (gesture: GestureInfo) => boolean,
) {
  const ref = useRef<View>(null);
  const { isTouching } = useGestureHandler({ ref, checkInComponent, onRelease: onTouchRelease });
  const latestOnTouchIn = useLatestRef(onTouchIn);
  useEffect(() => {
    if (isTouching) latestOnTouchIn.current();
  }, [isTouching, latestOnTouchIn]);
  return { ref, isHighlighted: isPressed || isTouching };
}
