import { useEffect, useState } from "react";
import { Animated, Easing, PanResponder } from "react-native";
import { useLatestRef } from "../../hooks/useLatestRef";
import { getMotionDuration } from "../../motion";
import { detectDoubleTap } from "../useDoubleTapGuard";
import type { OpenRowState } from "./OpenRowState";

/** Minimum horizontal movement, in points, that swipes the row instead of scrolling the list. */
const MIN_SWIPE_DISTANCE = 8;
/**
 * The user must drag the row by this fraction of the full distance to open or close it. Otherwise,
 * it slides back.
 */
const OPEN_THRESHOLD = 0.3;
const ANIMATION_DURATION_MS = 200;

interface RowSwipeOptions {
  id: string;
  openRowState: OpenRowState;
  /** How far the row slides when it opens, in points. */
  distance: number;
  disabled: boolean;
  /**
   * Called when the user starts to swipe a closed row. `y` is the vertical position of the touch on
   * the screen.
   */
  onSwipeStart(y: number): void;
}

/** Lets the user drag a row to the left. When the touch ends, the row slides open or closed. */
export function useRowSwipe(options: RowSwipeOptions) {
  const latestOptions = useLatestRef(options);
  const [isOpen, setOpen] = useState(false);
  const [swipe] = useState(() => {
    const translateX = new Animated.Value(0);
    let restPosition = 0;
    let startPosition = 0;
    const slideRowTo = (target: number) => {
      const { id, openRowState } = latestOptions.current;
      restPosition = target;
      if (target === 0) openRowState.setClosed(id);
      else markRowOpen();
      Animated.timing(translateX, {
        toValue: target,
        duration: getMotionDuration(ANIMATION_DURATION_MS),
        easing: Easing.out(Easing.cubic),
        useNativeDriver: true,
      }).start(({ finished }) => finished && target === 0 && setOpen(false));
    };
    const close = () => slideRowTo(0);
    const open = () => slideRowTo(-latestOptions.current.distance);
    const markRowOpen = () => {
      latestOptions.current.openRowState.setOpen(latestOptions.current.id, close);
      setOpen(true);
    };
    const getDraggedRowPosition = (dx: number) =>
      Math.min(0, Math.max(-latestOptions.current.distance, startPosition + dx));
    const { panHandlers } = PanResponder.create({
      // Capture touches on an open row, so that a tap closes the row instead of pressing its
      // content.
      onStartShouldSetPanResponderCapture: () => restPosition !== 0,
      onMoveShouldSetPanResponderCapture: (_, { dx, dy }) =>
        !latestOptions.current.disabled &&
        Math.abs(dx) > Math.max(MIN_SWIPE_DISTANCE, Math.abs(dy)) &&
        (dx < 0 || restPosition !== 0),
      onPanResponderTerminationRequest: () => false,
      onPanResponderGrant(_, { y0 }) {
        if (restPosition === 0) latestOptions.current.onSwipeStart(y0);
        // Use this position until the native animation has reported where it stopped.
        startPosition = restPosition;
        translateX.stopAnimation((value) => {
          startPosition = value;
        });
        markRowOpen();
      },
      onPanResponderMove: (_, { dx }) => translateX.setValue(getDraggedRowPosition(dx)),
      onPanResponderRelease(event, { dx }) {
        const movedDistance = getDraggedRowPosition(dx) - restPosition;
        const { distance } = latestOptions.current;
        if (restPosition === 0)
          return movedDistance < -OPEN_THRESHOLD * distance ? open() : close();
        const isTap = Math.abs(dx) < MIN_SWIPE_DISTANCE;
        // The second tap of a double tap must not close the row that the first tap has just opened.
        if (isTap && detectDoubleTap(event)) return open();
        return isTap || movedDistance > OPEN_THRESHOLD * distance ? close() : open();
      },
      onPanResponderTerminate: () => slideRowTo(restPosition),
    });
    /** Adjusts an open row when its number of buttons changes. */
    const updateDistance = (distance: number) => {
      if (restPosition !== 0 && restPosition !== -distance) slideRowTo(-distance);
    };
    return { translateX, open, close, updateDistance, handlers: panHandlers };
  });
  const { distance } = options;
  useEffect(() => swipe.updateDistance(distance), [swipe, distance]);
  useEffect(
    () => () => latestOptions.current.openRowState.setClosed(latestOptions.current.id),
    [latestOptions],
  );
  return { ...swipe, isOpen };
}
