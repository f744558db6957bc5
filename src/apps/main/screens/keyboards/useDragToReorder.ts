import { type RefObject, useEffect, useRef, useState } from "react";
import type { Animated, ScrollView } from "react-native";
import type { KeyboardAppEntry } from "../../../../foundation/native/stored/KeyboardSettings";
import { playHapticFeedback } from "../../../../foundation/playHapticFeedback";
import type { OpenRowState } from "../../../../ui/controls/swipe/OpenRowState";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";
import { findDropIndex, getRowHeight, getRowPositions, moveEntry } from "./rowLayout";

/**
 * The list scrolls while a dragged row is near its top or bottom edge. This is the distance from
 * the edge to the row's bottom or centre, respectively.
 */
const AUTO_SCROLL_MARGIN = 70;
const AUTO_SCROLL_STEP = 8;

interface DragOptions {
  entries: KeyboardAppEntry[];
  openRowState: OpenRowState;
  listRef: RefObject<ScrollView | null>;
  onDrop(ids: string[]): void;
}

/** Lets the user reorder the list by dragging a row. The other rows make room for it. */
export function useDragToReorder(options: DragOptions) {
  const latestOptions = useLatestRef(options);
  const [draggedRow, setDraggedRow] = useState<{ id: string; index: number } | null>(null);
  const scrollRef = useRef({ offset: 0, height: 0 });
  const [dragController] = useState(() => {
    let currentDrag: {
      id: string;
      index: number;
      animatedTop: Animated.Value;
      startTop: number;
      startScrollOffset: number;
      distance: number;
    } | null = null;
    let frameId = 0;

    const updateDrag = () => {
      if (!currentDrag) return;
      const { entries } = latestOptions.current;
      const entry = entries.find(({ id }) => id === currentDrag?.id);
      // Cancel the drag if another device of the user has removed this keyboard.
      if (!entry) return endDrag(false);
      const { totalHeight: listHeight } = getRowPositions(entries);
      const requestedTop =
        currentDrag.startTop +
        currentDrag.distance +
        scrollRef.current.offset -
        currentDrag.startScrollOffset;
      const top = Math.min(Math.max(0, requestedTop), listHeight - getRowHeight(entry));
      currentDrag.animatedTop.setValue(top);
      const otherEntries = entries.filter((item) => item !== entry);
      const index = findDropIndex(top, otherEntries);
      if (index !== currentDrag.index) {
        currentDrag.index = index;
        playHapticFeedback();
        setDraggedRow({ id: entry.id, index });
      }
      cancelAnimationFrame(frameId);
      frameId = requestAnimationFrame(() => autoScroll(top, getRowHeight(entry), listHeight));
    };
    const autoScroll = (top: number, height: number, listHeight: number) => {
      const { offset, height: visibleHeight } = scrollRef.current;
      const shouldScrollUp = top < offset + AUTO_SCROLL_MARGIN - height && offset > 0;
      const shouldScrollDown =
        top + height > offset + visibleHeight - AUTO_SCROLL_MARGIN + height / 2 &&
        offset + visibleHeight < listHeight + AUTO_SCROLL_MARGIN;
      if (!currentDrag || shouldScrollUp === shouldScrollDown) return;
      scrollRef.current.offset = Math.max(
        0,
        offset + (shouldScrollUp ? -AUTO_SCROLL_STEP : AUTO_SCROLL_STEP),
      );
      latestOptions.current.listRef.current?.scrollTo({
        y: scrollRef.current.offset,
        animated: false,
      });
      updateDrag();
    };
    const endDrag = (isDropped: boolean) => {
      cancelAnimationFrame(frameId);
      if (!currentDrag) return;
      const { id, index } = currentDrag;
      currentDrag = null;
      setDraggedRow(null);
      const { entries, onDrop } = latestOptions.current;
      if (isDropped) onDrop(moveEntry(entries, id, index).map((entry) => entry.id));
    };
    return {
      /**
       * Starts to drag a row. Returns false if a row is already being dragged or shows its swipe
       * buttons.
       */
      startDrag(id: string, animatedTop: Animated.Value): boolean {
        const { entries, openRowState } = latestOptions.current;
        if (currentDrag || openRowState.isAnyOpen()) return false;
        const index = entries.findIndex((entry) => entry.id === id);
        const startTop = getRowPositions(entries).tops.get(id) ?? 0;
        animatedTop.stopAnimation();
        currentDrag = {
          id,
          index,
          animatedTop,
          startTop,
          startScrollOffset: scrollRef.current.offset,
          distance: 0,
        };
        setDraggedRow({ id, index });
        playHapticFeedback();
        return true;
      },
      moveDrag(distance: number): void {
        if (currentDrag) currentDrag.distance = distance;
        updateDrag();
      },
      end: endDrag,
    };
  });
  useEffect(() => () => dragController.end(false), [dragController]);
  return { dragController, draggedRow, scrollState: scrollRef.current };
}

export type DragController = ReturnType<typeof useDragToReorder>["dragController"];
