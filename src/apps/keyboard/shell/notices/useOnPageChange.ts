import { useEffect, useRef } from "react";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";
import { useSwipeInfoState } from "../swipeInfo";

/** A notice that came while the page was turning is not for this page change. */
const GRACE = 200;

export function useOnPageChange(onChange: () => void): void {
  const currentIndex = useSwipeInfoState((state) => state.currentIndex);
  const latest = useLatestRef(onChange);
  const shown = useRef({ at: performance.now(), index: currentIndex });
  useEffect(() => {
    if (currentIndex === shown.current.index) return;
    shown.current.index = currentIndex;
    if (performance.now() - shown.current.at >= GRACE) latest.current();
  }, [currentIndex, latest]);
}
