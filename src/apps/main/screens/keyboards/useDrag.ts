import { type RefObject, useEffect, useRef, useState } from "react";
import type { Animated, ScrollView } from "react-native";
import type { KeyboardAppEntry } from "../../../../foundation/native/stored/KeyboardSettings";
import { playImpact } from "../../../../foundation/playImpact";
import type { OpenRowState } from "../../../../ui/controls/swipe/OpenRowState";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";
import { heightOf, placeAt, topsOf, withMoved } from "./arrangement";

/** So near to its edges, the list moves on by itself. */
const EDGE = 70;
const SPEED = 8;

interface Options {
  entries: KeyboardAppEntry[];
  rows: OpenRowState;
  list: RefObject<ScrollView | null>;
  onDrop(ids: string[]): void;
}

/** One row that follows the finger, while the others make room. */
export function useDrag(options: Options) {
  const latest = useLatestRef(options);
  const [dragged, setDragged] = useState<{ id: string; place: number } | null>(null);
  const scroll = useRef({ offset: 0, height: 0 });
  const [drag] = useState(() => {
    let current: {
      id: string;
      place: number;
      value: Animated.Value;
      startTop: number;
      startOffset: number;
      way: number;
    } | null = null;
    let frame = 0;

    const follow = () => {
      if (!current) return;
      const { entries } = latest.current;
      const entry = entries.find(({ id }) => id === current?.id);
      // Another phone may have removed it.
      if (!entry) return end(false);
      const { end: bottom } = topsOf(entries);
      const wanted = current.startTop + current.way + scroll.current.offset - current.startOffset;
      const top = Math.min(Math.max(0, wanted), bottom - heightOf(entry));
      current.value.setValue(top);
      const others = entries.filter((each) => each !== entry);
      const place = placeAt(top, others);
      if (place !== current.place) {
        current.place = place;
        playImpact();
        setDragged({ id: entry.id, place });
      }
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(() => scrollOn(top, heightOf(entry), bottom));
    };
    const scrollOn = (top: number, height: number, bottom: number) => {
      const { offset, height: seen } = scroll.current;
      const isAbove = top < offset + EDGE - height && offset > 0;
      const isBelow =
        top + height > offset + seen - EDGE + height / 2 && offset + seen < bottom + EDGE;
      if (!current || isAbove === isBelow) return;
      scroll.current.offset = Math.max(0, offset + (isAbove ? -SPEED : SPEED));
      latest.current.list.current?.scrollTo({ y: scroll.current.offset, animated: false });
      follow();
    };
    const end = (isDrop: boolean) => {
      cancelAnimationFrame(frame);
      if (!current) return;
      const { id, place } = current;
      current = null;
      setDragged(null);
      const { entries, onDrop } = latest.current;
      if (isDrop) onDrop(withMoved(entries, id, place).map((entry) => entry.id));
    };
    return {
      /** False when another row is dragged or open. */
      begin(id: string, value: Animated.Value): boolean {
        const { entries, rows } = latest.current;
        if (current || rows.isAnyOpen()) return false;
        const place = entries.findIndex((entry) => entry.id === id);
        const startTop = topsOf(entries).tops.get(id) ?? 0;
        value.stopAnimation();
        current = { id, place, value, startTop, startOffset: scroll.current.offset, way: 0 };
        setDragged({ id, place });
        playImpact();
        return true;
      },
      move(way: number): void {
        if (current) current.way = way;
        follow();
      },
      end,
    };
  });
  useEffect(() => () => drag.end(false), [drag]);
  return { drag, dragged, scroll: scroll.current };
}

export type Drag = ReturnType<typeof useDrag>["drag"];
