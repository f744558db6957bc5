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

/**
 * Position and size of a view relative to the keyboard. Touch positions use the same coordinates.
 */
export interface Bounds {
  x: number;
  y: number;
  width: number;
  height: number;
}

interface PointerTarget {
  ref: RefObject<View | null>;
  /**
   * Returns whether the finger is over the target. By default, this depends on the bounds of the
   * view.
   */
  checkInComponent?(gesture: GestureInfo, bounds: Bounds | null): boolean;
  onRelease?(liftedAt?: number): void;
  /**
   * Called instead of `onRelease` if the long-press timer fired although the touch was too short
   * for a long press, based on its timestamps.
   */
  onTap?(liftedAt?: number): void;
  onReleaseOut?(): void;
}

const MEASURE_DELAY_MS = 200;

/**
 * Handles the finger that the keyboard tracks. It may touch down anywhere and lift over the target.
 * A cancelled touch doesn't count as a release.
 */
export function useGestureHandler(target: PointerTarget) {
  const { ref } = target;
  const latestTarget = useLatestRef(target);
  const boundsRef = useRef<Bounds | null>(null);
  const gestureStore = useGestureInfoStore();
  const isInView = useIsPageInView();
  const lastHoldRef = useRef({ pressedAt: Number.NaN, durationMs: 0 });

  const measureBounds = useCallback(() => {
    // Don't use `measureInWindow`, because it returns wrong positions if the keyboard begins next
    // to a camera cutout instead of at the edge of the window.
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
    // Subscribe to the store instead of rendering its state, because the press event of the same
    // tap could change the dictation's state before the next render.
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

  // Always false while the page is off-screen, so that key presses on another page don't re-render
  // it.
  const isPanning = useGestureInfoState((gesture) => isInView && gesture.isPanning);
  const isTouching = useGestureInfoState(
    (gesture) => isInView && gesture.isPanning && isOverTarget(gesture),
  );
  /**
   * Must be called when the long-press timer fires. On a busy device, the timer may fire although
   * the finger has already lifted.
   */
  const recordLongPress = (durationMs: number) => {
    lastHoldRef.current = {
      pressedAt: gestureStore.getState().pressedAt ?? Number.NaN,
      durationMs,
    };
  };
  return { isPanning, isTouching, onLayout, recordLongPress };
}

function isInBounds({ absoluteX, absoluteY }: GestureInfo, bounds: Bounds | null): boolean {
  if (!bounds) return false;
  const { x, y, width, height } = bounds;
  return absoluteX >= x && absoluteX <= x + width && absoluteY >= y && absoluteY <= y + height;
}
