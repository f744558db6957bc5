import { type RefObject, useCallback, useEffect, useMemo, useRef } from "react";
import type { View } from "react-native";
import { debounce } from "../../../foundation/tasks/debounce";
import { useLatestRef } from "../../../ui/hooks/useLatestRef";
import {
  type GestureInfo,
  useGestureInfoState,
  useGestureInfoStore,
  wasTap,
} from "../shell/gestureInfo";
import { keyboardTouchEvent } from "../shell/keyboardTouchEvent";
import { useIsPageInView } from "../shell/pages/pageInView";

/** A view's place in the keyboard, which is also what a finger's position is measured in. */
export interface Bounds {
  x: number;
  y: number;
  width: number;
  height: number;
}

interface PointerTarget {
  ref: RefObject<View | null>;
  /** Decides in place of the view's frame whether the finger is over the target. */
  checkInComponent?(gesture: GestureInfo, bounds: Bounds | null): boolean;
  onRelease?(liftedAt?: number): void;
  /** In place of that, when the finger was lifted sooner than the target was told to be held. */
  onTap?(liftedAt?: number): void;
  onReleaseOut?(): void;
}

const MEASURE_DELAY_MS = 200;

/**
 * Answers the finger that the keyboard follows: wherever it went down, it can be
 * lifted over this target. A finger that the system takes away is lifted nowhere.
 */
export function useGestureHandler(target: PointerTarget) {
  const { ref } = target;
  const latestTarget = useLatestRef(target);
  const boundsRef = useRef<Bounds | null>(null);
  const gestureStore = useGestureInfoStore();
  const isInView = useIsPageInView();
  const lastHoldRef = useRef({ pressedAt: Number.NaN, durationMs: 0 });

  const measureBounds = useCallback(() => {
    // Not in its window, where the keyboard may begin beside a camera.
    ref.current?.measure((_x, _y, width, height, x, y) => {
      boundsRef.current = { x, y, width, height };
    });
  }, [ref]);
  const onLayout = useMemo(() => debounce(measureBounds, MEASURE_DELAY_MS), [measureBounds]);
  useEffect(() => onLayout.cancel, [onLayout]);

  const isOverTarget = useCallback(
    (gesture: GestureInfo) => {
      const { checkInComponent = isInBounds } = latestTarget.current;
      return checkInComponent(gesture, boundsRef.current);
    },
    [latestTarget],
  );

  useEffect(() => {
    if (!isInView) return;
    measureBounds();
    // Not by way of a new drawing: until then the press of the same tap may have changed everything.
    return gestureStore.subscribe((current, previous) => {
      if (!previous.isPanning || current.isPanning || current.isCancelled) return;
      if (!isOverTarget(current)) {
        latestTarget.current.onReleaseOut?.();
        return;
      }
      keyboardTouchEvent.emit("buttonPress");
      const { liftedAt, pressedAt } = current;
      const { onRelease, onTap } = latestTarget.current;
      const isTap =
        pressedAt === lastHoldRef.current.pressedAt &&
        wasTap(current, lastHoldRef.current.durationMs);
      (isTap ? onTap : onRelease)?.(liftedAt);
    });
  }, [isInView, measureBounds, gestureStore, isOverTarget, latestTarget]);

  // Beside the screen nothing is drawn anew for the keys that are typed.
  const isPanning = useGestureInfoState((gesture) => isInView && gesture.isPanning);
  const isTouching = useGestureInfoState(
    (gesture) => isInView && gesture.isPanning && isOverTarget(gesture),
  );
  /** The target has been held for so long, as far as the script can tell. */
  const markHeld = (durationMs: number) => {
    lastHoldRef.current = {
      pressedAt: gestureStore.getState().pressedAt ?? Number.NaN,
      durationMs,
    };
  };
  return { isPanning, isTouching, onLayout, markHeld };
}

function isInBounds({ absoluteX, absoluteY }: GestureInfo, bounds: Bounds | null): boolean {
  if (!bounds) return false;
  const { x, y, width, height } = bounds;
  return absoluteX >= x && absoluteX <= x + width && absoluteY >= y && absoluteY <= y + height;
}
