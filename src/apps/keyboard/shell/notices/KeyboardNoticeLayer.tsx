import { type ReactElement, useEffect, useMemo } from "react";
import { useAppOnboardingState } from "../../../../foundation/state/appOnboardingState";
import { runBeside } from "../../../../foundation/tasks/runBeside";
import { parseImportantNotification } from "../../../../foundation/text/importantNotification";
import { useKeyboardContext } from "../../../../keyboard-engine/host/keyboardContext";
import {
  resetErrorInfo,
  useErrorInfoState,
} from "../../../../keyboard-engine/recording/errorInfoState";
import {
  importantNotificationActions,
  useImportantNotificationState,
} from "../../../../services/voice/importantNotificationStore";
import {
  useVoiceRecorderState,
  voiceRecorderStateActions,
} from "../../../../services/voice/voiceRecorderStore";
import { ErrorBoundary } from "../../../../ui/controls/ErrorBoundary";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";
import { useKeyboardSettingsGuideState } from "../pages/keyboardSettingsGuide";
import { useSwipeInfoActions } from "../swipeInfo";
import { ErrorInfoToast } from "./ErrorInfoToast";
import { ImportantNotificationToast } from "./ImportantNotificationToast";
import { IntroGuideCard } from "./IntroGuideCard";
import { SwitchBarTipCard } from "./SwitchBarTipCard";
import { VoiceErrorToast } from "./VoiceErrorToast";

interface Notice {
  /** What it tells: another record is another notice. */
  record: unknown;
  view: ReactElement;
  /** Takes it away when it cannot be drawn: what it holds may come from the server. */
  drop?(): void;
}

/** Shows one notice at most over the header and the pages: the first that is due. */
export function KeyboardNoticeLayer() {
  const { isIntroDue, isSwitchBarTipDue } = useGuidesDue();
  const error = useErrorInfoState();
  const errorType = useVoiceRecorderState((state) => state.errorType);
  const errorDetails = useVoiceRecorderState((state) => state.errorDetails);
  const notification = useNotification();
  const voiceError = errorType || errorDetails?.message;

  const reason =
    isIntroDue || isSwitchBarTipDue || error.type || error.message || voiceError || notification;
  usePagesHeld(reason, Boolean(voiceError));

  const choose = (): Notice | null => {
    if (isIntroDue) return { record: "intro", view: <IntroGuideCard /> };
    if (error.type || error.message) {
      const { type, code, message, button } = error;
      return {
        record: error,
        view: <ErrorInfoToast type={type} code={code} message={message} button={button} />,
        drop: resetErrorInfo,
      };
    }
    if (voiceError) {
      return {
        record: errorDetails ?? errorType,
        view: (
          <VoiceErrorToast type={errorType} {...errorDetails} finalNotification={notification} />
        ),
        drop: () => runBeside(voiceRecorderStateActions.resetVoiceRecorderState()),
      };
    }
    if (notification) {
      return {
        record: notification,
        view: <ImportantNotificationToast {...notification} />,
        drop: () => runBeside(importantNotificationActions.replaceImportantNotification(null)),
      };
    }
    return isSwitchBarTipDue ? { record: "switchBar", view: <SwitchBarTipCard /> } : null;
  };
  const notice = choose();
  return (
    <ErrorBoundary resetKey={notice?.record} onError={() => notice?.drop?.()}>
      {notice?.view}
    </ErrorBoundary>
  );
}

function useGuidesDue() {
  const { isReady, isSelfApp } = useKeyboardContext();
  const hasSeenIntro = useAppOnboardingState((state) => state.hasFinishKeyboardSwipeGuide);
  const hasSeenTip = useAppOnboardingState((state) => state.hasFinishKeyboardSettingsGuide);
  const isTipWanted = useKeyboardSettingsGuideState((state) => state.visible);
  const isElsewhere = isReady && !isSelfApp;
  return {
    isIntroDue: isElsewhere && !hasSeenIntro,
    isSwitchBarTipDue: isElsewhere && isTipWanted && !hasSeenTip,
  };
}

/** A notification that has nothing to show is none. */
function useNotification() {
  const record = useImportantNotificationState();
  return useMemo(() => {
    const notification = record && parseImportantNotification(record);
    return notification?.display ? notification : null;
  }, [record]);
}

/** The pages stay in place under a notice, but not under the error of a dictation. */
function usePagesHeld(reason: unknown, hasVoiceError: boolean): void {
  const { lockSwipe, unlockSwipe } = useSwipeInfoActions();
  const latest = useLatestRef(hasVoiceError);
  useEffect(() => {
    if (!reason || latest.current) return;
    lockSwipe();
    return unlockSwipe;
  }, [reason, latest, lockSwipe, unlockSwipe]);
}
