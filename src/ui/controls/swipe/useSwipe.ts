import { useEffect, useState } from "react";
import { Animated, Easing, PanResponder } from "react-native";
import { useLatestRef } from "../../hooks/useLatestRef";
import { getMotionDuration } from "../../motion";
import { detectDoubleTap } from "../useDoubleTapGuard";
import type { OpenRowState } from "./OpenRowState";

/** A finger that has gone this far sideways means the row, not the list. */
const MIN_SWIPE_DISTANCE = 8;
/** Of the whole way; from there on the row opens by itself. */
const OPEN_THRESHOLD = 0.3;
const ANIMATION_DURATION_MS = 200;

interface SwipeOptions {
  id: string;
  openRowState: OpenRowState;
  /** How far the row opens. */
  distance: number;
  disabled: boolean;
  /** Where on the screen a finger has begun. */
  onSwipeStart(y: number): void;
}

/** Lets a row follow the finger to the left, and come to rest open or closed. */
export function useSwipe(options: SwipeOptions) {
  const latestOptions = useLatestRef(options);
  const [isOpen, setOpen] = useState(false);
  const [swipe] = useState(() => {
    const translateX = new Animated.Value(0);
    let restPosition = 0;
    let startPosition = 0;
    const animateTo = (target: number) => {
      const { id, openRowState } = latestOptions.current;
      restPosition = target;
      if (target === 0) openRowState.setClosed(id);
      else markOpen();
      Animated.timing(translateX, {
        toValue: target,
        duration: getMotionDuration(ANIMATION_DURATION_MS),
        easing: Easing.out(Easing.cubic),
        useNativeDriver: true,
      }).start(({ finished }) => finished && target === 0 && setOpen(false));
    };
    const close = () => animateTo(0);
    const open = () => animateTo(-latestOptions.current.distance);
    const markOpen = () => {
      latestOptions.current.openRowState.setOpen(latestOptions.current.id, close);
      setOpen(true);
    };
    const getPosition = (dx: number) =>
      Math.min(0, Math.max(-latestOptions.current.distance, startPosition + dx));
    const { panHandlers } = PanResponder.create({
      // What lies on an open row takes no press: it closes the row.
      onStartShouldSetPanResponderCapture: () => restPosition !== 0,
      onMoveShouldSetPanResponderCapture: (_, { dx, dy }) =>
        !latestOptions.current.disabled &&
        Math.abs(dx) > Math.max(MIN_SWIPE_DISTANCE, Math.abs(dy)) &&
        (dx < 0 || restPosition !== 0),
      onPanResponderTerminationRequest: () => false,
      onPanResponderGrant(_, { y0 }) {
        if (restPosition === 0) latestOptions.current.onSwipeStart(y0);
        // Until the phone has told where the row was stopped.
        startPosition = restPosition;
        translateX.stopAnimation((value) => {
          startPosition = value;
        });
        markOpen();
      },
      onPanResponderMove: (_, { dx }) => translateX.setValue(getPosition(dx)),
      onPanResponderRelease(event, { dx }) {
        const movedDistance = getPosition(dx) - restPosition;
        const { distance } = latestOptions.current;
        if (restPosition === 0)
          return movedDistance < -OPEN_THRESHOLD * distance ? open() : close();
        const isTap = Math.abs(dx) < MIN_SWIPE_DISTANCE;
        // The first half has opened it, and it may still be on its way.
        if (isTap && detectDoubleTap(event)) return open();
        return isTap || movedDistance > OPEN_THRESHOLD * distance ? close() : open();
      },
      onPanResponderTerminate: () => animateTo(restPosition),
    });
    /** What stands behind an open row may become more, or less. */
    const updateDistance = (distance: number) => {
      if (restPosition !== 0 && restPosition !== -distance) animateTo(-distance);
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
