import { useEffect, useMemo } from "react";
import { useSwipeInfoActions } from "./swipeInfo";

/** Blocks page swipes while a finger is on a control. */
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
      /**
       * Touch handlers for plain views and scroll views. Pressables must call `lockSwipeTouch` in
       * `onPressIn` and `unlockSwipeTouch` in `onPressOut` instead.
       */
      touchLockHandlers: {
        onTouchStart: lockSwipeTouch,
        onTouchEnd: unlockSwipeTouch,
        onTouchCancel: unlockSwipeTouch,
      },
    };
  }, [lockSwipe, unlockSwipe]);
  // Unblock page swipes if the control is unmounted while the finger is still on it.
  useEffect(() => touchLock.unlockSwipeTouch, [touchLock]);
  return touchLock;
}
