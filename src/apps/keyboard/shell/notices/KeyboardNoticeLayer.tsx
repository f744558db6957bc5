import { type ReactNode, useEffect, useRef } from "react";
import { Animated, StyleSheet } from "react-native";
import { ErrorBoundary } from "../../../../ui/controls/ErrorBoundary";
import { type Touch, useGestureInfoStore } from "../gestureInfo";
import { useSelectModeContext } from "../selectMode";
import { useSwipeInfoActions } from "../swipeInfo";
import { importantNotificationNotice } from "./ImportantNotificationToast";
import { introGuideNotice } from "./IntroGuideCard";
import { messageNotice } from "./MessageToast";
import { rewriteHoldNotice } from "./RewriteHoldToast";
import { switchBarTipNotice } from "./SwitchBarTipCard";
import { voiceErrorNotice } from "./VoiceErrorToast";

/**
 * All types of notices in order of priority. Only the first one with content is displayed. To add a
 * type, create a file in this folder and add its export here.
 */
const NOTICES = [
  introGuideNotice,
  messageNotice,
  rewriteHoldNotice,
  voiceErrorNotice,
  importantNotificationNotice,
  switchBarTipNotice,
];

/** Displays the current notice on top of the header and the pages. */
export function KeyboardNoticeLayer() {
  // biome-ignore lint/correctness/useHookAtTopLevel: the list is constant, so the order of the hooks never changes
  const contents = NOTICES.map((notice) => notice.useContent());
  const visibleIndex = contents.findIndex((content) => content !== null);
  const notice = NOTICES[visibleIndex];
  usePageSwipeLock(notice !== undefined && !notice.allowsPaging?.(contents[visibleIndex]));
  return (
    <ErrorBoundary resetKey={contents[visibleIndex]} onError={() => notice?.dismiss?.()}>
      {notice && (
        <NoticeContainer key={visibleIndex}>
          <notice.Component content={contents[visibleIndex]} />
        </NoticeContainer>
      )}
    </ErrorBoundary>
  );
}

function NoticeContainer({ children }: { children: ReactNode }) {
  const { cancelPan, recordDismissTap } = useGestureInfoStore().getState();
  const { getSwipeGesture } = useSwipeInfoActions();
  const { coveredOpacityAnim: opacity } = useSelectModeContext();
  const touchRef = useRef<Touch | null>(null);
  // End the touch if the notice closes under the finger, because React Native then sends no touch-up
  // event. Otherwise, a page swipe would stop halfway.
  useEffect(
    () => () => {
      if (touchRef.current) cancelPan(touchRef.current);
    },
    [cancelPan],
  );
  return (
    <Animated.View
      pointerEvents="box-none"
      style={[StyleSheet.absoluteFill, { opacity }]}
      onTouchStart={({ nativeEvent: { identifier, pageX, pageY } }) => {
        touchRef.current = { identifier, pageX, pageY };
      }}
      onTouchEnd={({ nativeEvent }) => {
        touchRef.current = null;
        recordDismissTap(nativeEvent);
      }}
      onTouchCancel={() => {
        touchRef.current = null;
      }}
      // Capture the touch when a page swipe starts, so that the button under the finger isn't
      // pressed.
      onMoveShouldSetResponderCapture={getSwipeGesture}
    >
      {children}
    </Animated.View>
  );
}

function usePageSwipeLock(isLocked: boolean): void {
  const { lockSwipe, unlockSwipe } = useSwipeInfoActions();
  useEffect(() => {
    if (!isLocked) return;
    lockSwipe();
    return unlockSwipe;
  }, [isLocked, lockSwipe, unlockSwipe]);
}
