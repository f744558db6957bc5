import { useEffect, useRef } from "react";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";
import { useSwipeInfoState } from "../swipeInfo";

/**
 * Ignore page changes for this long after the notice has appeared, because the user may have
 * started the swipe before that.
 */
const PAGE_CHANGE_GRACE_PERIOD_MS = 200;

export function useOnPageChange(onChange: () => void): void {
  const currentIndex = useSwipeInfoState((state) => state.currentIndex);
  const latestOnChange = useLatestRef(onChange);
  const lastPageRef = useRef({ mountedAt: performance.now(), index: currentIndex });
  useEffect(() => {
    if (currentIndex === lastPageRef.current.index) return;
    lastPageRef.current.index = currentIndex;
    if (performance.now() - lastPageRef.current.mountedAt >= PAGE_CHANGE_GRACE_PERIOD_MS)
      latestOnChange.current();
  }, [currentIndex, latestOnChange]);
}
