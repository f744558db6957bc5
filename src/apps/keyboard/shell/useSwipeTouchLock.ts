import { useEffect, useMemo } from "react";
import { useSwipeInfoActions } from "./swipeInfo";

/** Keeps the pages in place while a finger rests on a control. */
export function useSwipeTouchLock() {
  const { lockSwipe, unlockSwipe } = useSwipeInfoActions();
  const lock = useMemo(() => {
    let isHeld = false;
    const lockSwipeTouch = () => {
      if (isHeld) return;
      isHeld = true;
      lockSwipe();
    };
    const unlockSwipeTouch = () => {
      if (!isHeld) return;
      isHeld = false;
      unlockSwipe();
    };
    return {
      lockSwipeTouch,
      unlockSwipeTouch,
      /** For plain views and scroll views; touchables lock at press-in and unlock at press-out. */
      touchLockHandlers: {
        onTouchStart: lockSwipeTouch,
        onTouchEnd: unlockSwipeTouch,
        onTouchCancel: unlockSwipeTouch,
      },
    };
  }, [lockSwipe, unlockSwipe]);
  // The control may go while the finger is still on it.
  useEffect(() => lock.unlockSwipeTouch, [lock]);
  return lock;
}
