import { type ReactNode, useDeferredValue, useEffect, useLayoutEffect, useState } from "react";
import { Animated, StyleSheet, View } from "react-native";
import { useGestureInfoStore } from "../gestureInfo";
import { useSwipeInfoActions, useSwipeInfoState } from "../swipeInfo";
import { Pager } from "./Pager";
import { PageInViewContext } from "./pageInView";
import type { Slots } from "./slots";
import { usePagingBlock } from "./usePagingBlock";

interface Props {
  /** Each with a key of its own. */
  pages: ReactNode[];
  initialPage: number;
  width: number;
}

export function KeyboardPager({ pages, initialPage, width }: Props) {
  const gestures = useGestureInfoStore();
  const swipe = useSwipeInfoActions();
  const isBlocked = usePagingBlock();
  const [pager] = useState(
    () =>
      new Pager({
        pageCount: pages.length,
        initialPage,
        width,
        swipe,
        isBlocked,
        onTurn: (slots) => setSlots(slots),
      }),
  );
  const [slots, setSlots] = useState(pager.slots);

  useEffect(() => pager.layOut(width), [pager, width]);

  // Before the first picture: the page switcher shows in it which page is in view.
  useLayoutEffect(() => pager.follow(gestures), [pager, gestures]);

  // The pages beside the screen are drawn when there is time: not before the
  // keyboard's first picture, nor while a page still moves.
  const beside = useDeferredValue<Slots | null>(slots, null);
  const pageBeside = (slot: number) =>
    pages.length > 1 ? beside?.find(({ id }) => id === slot)?.page : undefined;
  // By their ids, so that a turn never moves a view within the tree.
  const byId = [...slots].sort((one, other) => one.id - other.id);
  return (
    <Animated.View
      pointerEvents="box-none"
      style={[styles.track, { width: 3 * width, transform: [{ translateX: pager.track }] }]}
      // The control under the finger is no longer pressed once the page follows the finger.
      onMoveShouldSetResponderCapture={swipe.getSwipeGesture}
    >
      {byId.map(({ id, page }) => {
        const isInView = id === slots[1].id;
        const shown = isInView ? page : pageBeside(id);
        const x = pager.positions[id] as Animated.Value;
        return (
          <Animated.View
            key={id}
            pointerEvents="box-none"
            aria-hidden={!isInView}
            style={[styles.slot, { width, transform: [{ translateX: x }] }]}
          >
            <PageInViewContext value={isInView}>
              {shown === undefined ? null : pages[shown]}
            </PageInViewContext>
          </Animated.View>
        );
      })}
      <SwipeShield />
    </Animated.View>
  );
}

/** While a page turns, no further finger reaches the pages. */
function SwipeShield() {
  const isSwipeGesture = useSwipeInfoState((state) => state.isSwipeGesture);
  return isSwipeGesture ? <View style={StyleSheet.absoluteFill} /> : null;
}

/** More than there is under the pages on any phone. */
const BELOW = 100;

const styles = StyleSheet.create({
  track: { position: "absolute", top: 0, bottom: 0, left: 0 },
  slot: {
    position: "absolute",
    top: 0,
    // What a page draws beyond its lower edge shows down to the keyboard's own.
    bottom: -BELOW,
    left: 0,
    paddingBottom: BELOW,
    overflow: "hidden",
  },
});
