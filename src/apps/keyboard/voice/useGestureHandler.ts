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
export interface Frame {
  x: number;
  y: number;
  width: number;
  height: number;
}

interface PointerTarget {
  ref: RefObject<View | null>;
  /** Decides in place of the view's frame whether the finger is over the target. */
  checkInComponent?(gesture: GestureInfo, frame: Frame | null): boolean;
  onRelease?(liftedAt?: number): void;
  /** In place of that, when the finger was lifted sooner than the target was told to be held. */
  onTap?(liftedAt?: number): void;
  onReleaseOut?(): void;
}

const LAYOUT_REST = 200;

/**
 * Answers the finger that the keyboard follows: wherever it went down, it can be
 * lifted over this target. A finger that the system takes away is lifted nowhere.
 */
export function useGestureHandler(target: PointerTarget) {
  const { ref } = target;
  const latest = useLatestRef(target);
  const frame = useRef<Frame | null>(null);
  const gestures = useGestureInfoStore();
  const isInView = useIsPageInView();
  const held = useRef({ pressedAt: Number.NaN, time: 0 });

  const measure = useCallback(() => {
    // Not in its window, where the keyboard may begin beside a camera.
    ref.current?.measure((_x, _y, width, height, x, y) => {
      frame.current = { x, y, width, height };
    });
  }, [ref]);
  const onLayout = useMemo(() => debounce(measure, LAYOUT_REST), [measure]);
  useEffect(() => onLayout.cancel, [onLayout]);

  const isOver = useCallback(
    (gesture: GestureInfo) => {
      const { checkInComponent = isInFrame } = latest.current;
      return checkInComponent(gesture, frame.current);
    },
    [latest],
  );

  useEffect(() => {
    if (!isInView) return;
    measure();
    // Not by way of a new drawing: until then the press of the same tap may have changed everything.
    return gestures.subscribe((now, before) => {
      if (!before.isPanning || now.isPanning || now.isCancelled) return;
      if (!isOver(now)) {
        latest.current.onReleaseOut?.();
        return;
      }
      keyboardTouchEvent.emit("buttonPress");
      const { liftedAt, pressedAt } = now;
      const { onRelease, onTap } = latest.current;
      const isTap = pressedAt === held.current.pressedAt && wasTap(now, held.current.time);
      (isTap ? onTap : onRelease)?.(liftedAt);
    });
  }, [isInView, measure, gestures, isOver, latest]);

  // Beside the screen nothing is drawn anew for the keys that are typed.
  const isPanning = useGestureInfoState((gesture) => isInView && gesture.isPanning);
  const isTouching = useGestureInfoState(
    (gesture) => isInView && gesture.isPanning && isOver(gesture),
  );
  /** The target has been held for so long, as far as the script can tell. */
  const hold = (time: number) => {
    held.current = { pressedAt: gestures.getState().pressedAt ?? Number.NaN, time };
  };
  return { isPanning, isTouching, onLayout, hold };
}

function isInFrame({ absoluteX, absoluteY }: GestureInfo, frame: Frame | null): boolean {
  if (!frame) return false;
  const { x, y, width, height } = frame;
  return absoluteX >= x && absoluteX <= x + width && absoluteY >= y && absoluteY <= y + height;
}
