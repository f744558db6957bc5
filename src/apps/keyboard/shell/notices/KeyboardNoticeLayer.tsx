import { useEffect } from "react";
import { Animated, StyleSheet } from "react-native";
import { ErrorBoundary } from "../../../../ui/controls/ErrorBoundary";
import { useGestureInfoStore } from "../gestureInfo";
import { useSelectModeContext } from "../selectMode";
import { useSwipeInfoActions } from "../swipeInfo";
import { importantNotification } from "./ImportantNotificationToast";
import { introGuide } from "./IntroGuideCard";
import { message } from "./MessageToast";
import { rewriteHoldHint } from "./RewriteHoldToast";
import { switchBarTip } from "./SwitchBarTipCard";
import { voiceError } from "./VoiceErrorToast";

/** Only the first that is due shows. A new one is a file beside this one, and its name here. */
const NOTICES = [
  introGuide,
  message,
  rewriteHoldHint,
  voiceError,
  importantNotification,
  switchBarTip,
];

/** Over the header and the pages. */
export function KeyboardNoticeLayer() {
  // biome-ignore lint/correctness/useHookAtTopLevel: the list never changes
  const told = NOTICES.map((notice) => notice.useDue());
  const first = told.findIndex((each) => each !== null);
  const notice = NOTICES[first];
  const { recordDismissTap } = useGestureInfoStore().getState();
  const { getSwipeGesture } = useSwipeInfoActions();
  const { coveredOpacityAnim: opacity } = useSelectModeContext();
  usePagesHeld(notice !== undefined && !notice.leavesPagesFree?.(told[first]));
  return (
    <ErrorBoundary resetKey={told[first]} onError={() => notice?.drop?.()}>
      {notice && (
        <Animated.View
          pointerEvents="box-none"
          style={[StyleSheet.absoluteFill, { opacity }]}
          onTouchEnd={({ nativeEvent }) => recordDismissTap(nativeEvent)}
          // Whoever turns the page from one of its buttons does not press that.
          onMoveShouldSetResponderCapture={getSwipeGesture}
        >
          <notice.View told={told[first]} />
        </Animated.View>
      )}
    </ErrorBoundary>
  );
}

function usePagesHeld(isHeld: boolean): void {
  const { lockSwipe, unlockSwipe } = useSwipeInfoActions();
  useEffect(() => {
    if (!isHeld) return;
    lockSwipe();
    return unlockSwipe;
  }, [isHeld, lockSwipe, unlockSwipe]);
}
