import { useEffect, useMemo } from "react";
import { useSwipeInfoActions } from "./swipeInfo";

/** Keeps the pages in place while a finger rests on a control. */
export function useSwipeTouchLock() {
  const { lockSwipe, unlockSwipe } = useSwipeInfoActions();
  const touchLock = useMemo(() => {
    let isLocked = false;
    const lockSwipeTouch = () => {
      if (isLocked) return;
      isLocked = true;
      lockSwipe();
    };
    const unlockSwipeTouch = () => {
      if (!isLocked) return;
      isLocked = false;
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
  useEffect(() => touchLock.unlockSwipeTouch, [touchLock]);
  return touchLock;
}
