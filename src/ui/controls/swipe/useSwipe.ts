import { useEffect, useState } from "react";
import { Animated, Easing, PanResponder } from "react-native";
import { useLatestRef } from "../../hooks/useLatestRef";
import { getMotionDuration } from "../../motion";
import { isSecondHalf } from "../useDoubleTapGuard";
import type { OpenRowState } from "./OpenRowState";

/** A finger that has gone this far sideways means the row, not the list. */
const MEANT = 8;
/** Of the whole way; from there on the row opens by itself. */
const ENOUGH = 0.3;
const MOVE = 200;

interface Options {
  id: string;
  rows: OpenRowState;
  /** How far the row opens. */
  distance: number;
  disabled: boolean;
  /** Where on the screen a finger has begun. */
  onBegin(y: number): void;
}

/** Lets a row follow the finger to the left, and come to rest open or closed. */
export function useSwipe(options: Options) {
  const latest = useLatestRef(options);
  const [isOpen, setOpen] = useState(false);
  const [swipe] = useState(() => {
    const place = new Animated.Value(0);
    let rest = 0;
    let start = 0;
    const settle = (target: number) => {
      const { id, rows } = latest.current;
      rest = target;
      if (target === 0) rows.delete(id);
      else begin();
      Animated.timing(place, {
        toValue: target,
        duration: getMotionDuration(MOVE),
        easing: Easing.out(Easing.cubic),
        useNativeDriver: true,
      }).start(({ finished }) => finished && target === 0 && setOpen(false));
    };
    const close = () => settle(0);
    const open = () => settle(-latest.current.distance);
    const begin = () => {
      latest.current.rows.add(latest.current.id, close);
      setOpen(true);
    };
    const at = (dx: number) => Math.min(0, Math.max(-latest.current.distance, start + dx));
    const { panHandlers } = PanResponder.create({
      // What lies on an open row takes no press: it closes the row.
      onStartShouldSetPanResponderCapture: () => rest !== 0,
      onMoveShouldSetPanResponderCapture: (_, { dx, dy }) =>
        !latest.current.disabled &&
        Math.abs(dx) > Math.max(MEANT, Math.abs(dy)) &&
        (dx < 0 || rest !== 0),
      onPanResponderTerminationRequest: () => false,
      onPanResponderGrant(_, { y0 }) {
        if (rest === 0) latest.current.onBegin(y0);
        // Until the phone has told where the row was stopped.
        start = rest;
        place.stopAnimation((value) => {
          start = value;
        });
        begin();
      },
      onPanResponderMove: (_, { dx }) => place.setValue(at(dx)),
      onPanResponderRelease(event, { dx }) {
        const way = at(dx) - rest;
        const { distance } = latest.current;
        if (rest === 0) return way < -ENOUGH * distance ? open() : close();
        const isTap = Math.abs(dx) < MEANT;
        // The first half has opened it, and it may still be on its way.
        if (isTap && isSecondHalf(event)) return open();
        return isTap || way > ENOUGH * distance ? close() : open();
      },
      onPanResponderTerminate: () => settle(rest),
    });
    /** What stands behind an open row may become more, or less. */
    const follow = (distance: number) => {
      if (rest !== 0 && rest !== -distance) settle(-distance);
    };
    return { place, open, close, follow, handlers: panHandlers };
  });
  const { distance } = options;
  useEffect(() => swipe.follow(distance), [swipe, distance]);
  useEffect(() => () => latest.current.rows.delete(latest.current.id), [latest]);
  return { ...swipe, isOpen };
}
