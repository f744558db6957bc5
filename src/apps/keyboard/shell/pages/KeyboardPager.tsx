import { type ReactNode, useDeferredValue, useEffect, useLayoutEffect, useState } from "react";
import { Animated, StyleSheet, View } from "react-native";
import { useGestureInfoStore } from "../gestureInfo";
import { useSwipeInfoActions, useSwipeInfoState } from "../swipeInfo";
import { Pager } from "./Pager";
import { PageInViewContext } from "./pageInView";
import type { PageSlots } from "./pageSlots";
import { usePagingBlockCheck } from "./usePagingBlockCheck";

interface Props {
  /** Every page needs a unique `key`. */
  pages: ReactNode[];
  initialPage: number;
  width: number;
}

export function KeyboardPager({ pages, initialPage, width }: Props) {
  const gestureStore = useGestureInfoStore();
  const swipeActions = useSwipeInfoActions();
  const isPagingBlocked = usePagingBlockCheck();
  const [pager] = useState(
    () =>
      new Pager({
        pageCount: pages.length,
        initialPage,
        width,
        swipeActions,
        isPagingBlocked,
        onPageChange: (slots) => setSlots(slots),
      }),
  );
  const [slots, setSlots] = useState(pager.slots);

  useEffect(() => pager.setPageWidth(width), [pager, width]);

  // Use a layout effect, so that the page switcher highlights the visible page in the first frame.
  useLayoutEffect(() => pager.subscribeToGestures(gestureStore), [pager, gestureStore]);

  // Render the neighbouring pages later and with low priority, so that they delay neither the
  // keyboard's first frame nor a page change.
  const deferredSlots = useDeferredValue<PageSlots | null>(slots, null);
  const getDeferredPage = (slotId: number) =>
    pages.length > 1 ? deferredSlots?.find(({ id }) => id === slotId)?.page : undefined;
  // Sort by ID, so that React never reorders the native views when the page changes.
  const sortedSlots = [...slots].sort((a, b) => a.id - b.id);
  return (
    <Animated.View
      pointerEvents="box-none"
      style={[styles.track, { width: 3 * width, transform: [{ translateX: pager.trackOffset }] }]}
      // Capture the touch when a page swipe starts, so that the control under the finger isn't
      // pressed.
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

/** Invisible view that blocks touches by other fingers during a page swipe. */
function SwipeTouchBlocker() {
  const isSwipeGesture = useSwipeInfoState((state) => state.isSwipeGesture);
  return isSwipeGesture ? <View style={StyleSheet.absoluteFill} /> : null;
}

/**
 * How far a page's content can extend below the page, in points. Larger than the space below the
 * pages on any device.
 */
const BOTTOM_OVERFLOW = 100;

const styles = StyleSheet.create({
  track: { position: "absolute", top: 0, bottom: 0, left: 0 },
  slot: {
    position: "absolute",
    top: 0,
    // Let page content extend down to the keyboard's lower edge without being clipped.
    bottom: -BOTTOM_OVERFLOW,
    left: 0,
    paddingBottom: BOTTOM_OVERFLOW,
    overflow: "hidden",
  },
});
