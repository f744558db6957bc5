import { useEffect, useRef } from "react";
import type { View } from "react-native";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";
import type { GestureInfo } from "../../shell/gestureInfo";
import { useGestureHandler } from "../useGestureHandler";

export interface ModeTargetProps {
  /** It is the chosen one, although the finger may have left it. */
  isPressed: boolean;
  onTouchIn(): void;
  onTouchRelease(): void;
}

/** One of the places to which the finger that holds the voice button can slide. */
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
