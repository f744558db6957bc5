import { type RefObject, useCallback, useEffect, useRef } from "react";
import { AppState, Dimensions, type View } from "react-native";
import { darwinEventBusService } from "../../../../foundation/darwinEventBusService";
import {
  VoiceRecorderStatusEnum,
  type VoiceSessionModeEnum,
} from "../../../../foundation/native/stored/voiceEnums";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { onboardingAnalysisService } from "../../../../services/account/reports/onboardingAnalysisService";
import {
  OnboardingStepActionName,
  type OnboardingStepViewedId,
} from "../../../../services/account/reports/onboardingStepNames";
import { useVoiceRecorderState } from "../../../../services/voice/voiceRecorderStore";
import { type OnboardingVoice, useOnboardingVoice } from "./useOnboardingVoice";

const { STARTING, RECORDING, PROCESSING, SUCCESS, ERROR } = VoiceRecorderStatusEnum;

const FIRST_KEYBOARD_PING_DELAY_MS = 500;
const KEYBOARD_PING_INTERVAL_MS = 1000;
const MAX_KEYBOARD_PINGS = 10;
const KEYBOARD_PING_TIMEOUT_MS = 200;

type SendAction = (action: OnboardingStepActionName) => void;

interface OnboardingAnalysisOptions {
  stepId: OnboardingStepViewedId;
  voiceSessionMode: VoiceSessionModeEnum;
  sampleTextViewRef: RefObject<View | null>;
}

/**
 * Reports the user's actions in an exercise to the server. Each action is reported at most once per
 * visit to the exercise.
 */
export function useOnboardingAnalysis({
  stepId,
  voiceSessionMode,
  sampleTextViewRef,
}: OnboardingAnalysisOptions) {
  const voice = useOnboardingVoice(voiceSessionMode);
  const sentActions = useRef(new Set<OnboardingStepActionName>()).current;
  const sendAnalysisAction = useCallback<SendAction>(
    (action) => {
      if (sentActions.has(action)) return;
      sentActions.add(action);
      fireAndForget(onboardingAnalysisService.sendOnboardingStepAction(stepId, action));
    },
    [sentActions, stepId],
  );
  useReportKeyboardShown(sendAnalysisAction);
  useReportVoiceProgress(sendAnalysisAction, voice);
  const sendExit = useCallback(() => {
    if (!sentActions.has(OnboardingStepActionName.ContinueClicked)) {
      sendAnalysisAction(OnboardingStepActionName.Exit);
    }
  }, [sentActions, sendAnalysisAction]);
  useEffect(() => {
    const subscription = AppState.addEventListener("change", (state) => {
      if (state !== "active") sendExit();
    });
    return () => {
      subscription.remove();
      sendExit();
    };
  }, [sendExit]);
  return {
    ...voice,
    sendAnalysisAction,
    sendContinueClicked: () => sendAnalysisAction(OnboardingStepActionName.ContinueClicked),
    onSampleTextViewLayout: () =>
      sampleTextViewRef.current?.measureInWindow((x, y, width, height) => {
        const windowSize = Dimensions.get("window");
        const isOnScreen =
          x + width > 0 && y + height > 0 && x < windowSize.width && y < windowSize.height;
        if (width > 0 && height > 0 && isOnScreen) {
          sendAnalysisAction(OnboardingStepActionName.SampleTextVisible);
        }
      }),
  };
}

/**
 * Reports when the keyboard becomes visible. Pings the keyboard to find out, because it responds
 * only while it is visible.
 */
function useReportKeyboardShown(sendAction: SendAction): void {
  useEffect(() => {
    let isFinished = false;
    let pingCount = 0;
    let timer: ReturnType<typeof setTimeout>;
    const pingKeyboard = async () => {
      const { success } = await darwinEventBusService.pingApp("keyboard", {
        timeout: KEYBOARD_PING_TIMEOUT_MS,
      });
      if (!success || isFinished) return;
      isFinished = true;
      clearTimeout(timer);
      sendAction(OnboardingStepActionName.KeyboardShown);
    };
    const pingKeyboardRepeatedly = () => {
      fireAndForget(pingKeyboard());
      pingCount++;
      if (pingCount < MAX_KEYBOARD_PINGS)
        timer = setTimeout(pingKeyboardRepeatedly, KEYBOARD_PING_INTERVAL_MS);
    };
    timer = setTimeout(pingKeyboardRepeatedly, FIRST_KEYBOARD_PING_DELAY_MS);
    const subscription = darwinEventBusService.addListener("onKeyboardDidAppear", pingKeyboard);
    return () => {
      isFinished = true;
      clearTimeout(timer);
      subscription.remove();
    };
  }, [sendAction]);
}

function useReportVoiceProgress(
  sendAction: SendAction,
  { isSuccessVoice, refinedText }: OnboardingVoice,
): void {
  const status = useVoiceRecorderState((state) => state.status);
  const previousStatusRef = useRef<VoiceRecorderStatusEnum>(undefined);
  useEffect(() => {
    const action = getVoiceProgressAction(previousStatusRef.current, status, refinedText);
    previousStatusRef.current = status;
    if (action) sendAction(action);
  }, [status, refinedText, sendAction]);
  useEffect(() => {
    if (isSuccessVoice && refinedText) sendAction(OnboardingStepActionName.TextInserted);
  }, [isSuccessVoice, refinedText, sendAction]);
}

function getVoiceProgressAction(
  previousStatus: VoiceRecorderStatusEnum | undefined,
  status: VoiceRecorderStatusEnum,
  refinedText: string,
): OnboardingStepActionName | undefined {
  if (status === RECORDING || status === STARTING) return OnboardingStepActionName.RecordingStarted;
  if (status === ERROR && (previousStatus === STARTING || previousStatus === RECORDING)) {
    return OnboardingStepActionName.RecordingStartFailed;
  }
  if (status === PROCESSING) return OnboardingStepActionName.TranscriptionStarted;
  if (previousStatus !== PROCESSING) return undefined;
  return status === SUCCESS && refinedText
    ? OnboardingStepActionName.TranscriptionCompleted
    : OnboardingStepActionName.TranscriptionFailed;
}
