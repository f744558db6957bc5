import { type ReactNode, useDeferredValue, useEffect, useLayoutEffect, useState } from "react";
import { Animated, StyleSheet, View } from "react-native";
import { useGestureInfoStore } from "../gestureInfo";
import { useSwipeInfoActions, useSwipeInfoState } from "../swipeInfo";
import { Pager } from "./Pager";
import { PageInViewContext } from "./pageInView";
import type { Slots } from "./slots";
import { usePagingBlockCheck } from "./usePagingBlockCheck";

interface Props {
  /** Each with a key of its own. */
  pages: ReactNode[];
  initialPage: number;
  width: number;
}

export function KeyboardPager({ pages, initialPage, width }: Props) {
  const gestureStore = useGestureInfoStore();
  const swipeActions = useSwipeInfoActions();
  const isBlocked = usePagingBlockCheck();
  const [pager] = useState(
    () =>
      new Pager({
        pageCount: pages.length,
        initialPage,
        width,
        swipeActions,
        isBlocked,
        onPageChange: (slots) => setSlots(slots),
      }),
  );
  const [slots, setSlots] = useState(pager.slots);

  useEffect(() => pager.setWidth(width), [pager, width]);

  // Before the first picture: the page switcher shows in it which page is in view.
  useLayoutEffect(() => pager.subscribeTo(gestureStore), [pager, gestureStore]);

  // The pages beside the screen are drawn when there is time: not before the
  // keyboard's first picture, nor while a page still moves.
  const deferredSlots = useDeferredValue<Slots | null>(slots, null);
  const getDeferredPage = (slotId: number) =>
    pages.length > 1 ? deferredSlots?.find(({ id }) => id === slotId)?.page : undefined;
  // By their ids, so that a turn never moves a view within the tree.
  const sortedSlots = [...slots].sort((a, b) => a.id - b.id);
  return (
    <Animated.View
      pointerEvents="box-none"
      style={[styles.track, { width: 3 * width, transform: [{ translateX: pager.trackOffset }] }]}
      // The control under the finger is no longer pressed once the page follows the finger.
      onMoveShouldSetResponderCapture={swipeActions.getSwipeGesture}
    >
      {sortedSlots.map(({ id, page }) => {
        const isInView = id === slots[1].id;
        const renderedPage = isInView ? page : getDeferredPage(id);
        const x = pager.slotPositions[id] as Animated.Value;
        return (
          <Animated.View
            key={id}
            pointerEvents="box-none"
            aria-hidden={!isInView}
            style={[styles.slot, { width, transform: [{ translateX: x }] }]}
          >
            <PageInViewContext value={isInView}>
              {renderedPage === undefined ? null : pages[renderedPage]}
            </PageInViewContext>
          </Animated.View>
        );
      })}
      <SwipeTouchBlocker />
    </Animated.View>
  );
}

/** While a page turns, no further finger reaches the pages. */
function SwipeTouchBlocker() {
  const isSwipeGesture = useSwipeInfoState((state) => state.isSwipeGesture);
  return isSwipeGesture ? <View style={StyleSheet.absoluteFill} /> : null;
}

/** More than there is under the pages on any phone. */
const BOTTOM_OVERFLOW = 100;

const styles = StyleSheet.create({
  track: { position: "absolute", top: 0, bottom: 0, left: 0 },
  slot: {
    position: "absolute",
    top: 0,
    // What a page draws beyond its lower edge shows down to the keyboard's own.
    bottom: -BOTTOM_OVERFLOW,
    left: 0,
    paddingBottom: BOTTOM_OVERFLOW,
    overflow: "hidden",
  },
});
