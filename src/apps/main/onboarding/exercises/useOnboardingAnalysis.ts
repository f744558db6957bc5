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

const BEFORE_PING = 500;
const BETWEEN_PINGS = 1000;
const MAX_PING_COUNT = 10;
const PING_TIMEOUT = 200;

type Send = (action: OnboardingStepActionName) => void;

interface Options {
  stepId: OnboardingStepViewedId;
  voiceSessionMode: VoiceSessionModeEnum;
  sampleTextViewRef: RefObject<View | null>;
}

/** Tells how far people get on a step, each thing once per showing. */
export function useOnboardingAnalysis({ stepId, voiceSessionMode, sampleTextViewRef }: Options) {
  const voice = useOnboardingVoice(voiceSessionMode);
  const sent = useRef(new Set<OnboardingStepActionName>()).current;
  const sendAnalysisAction = useCallback<Send>(
    (action) => {
      if (sent.has(action)) return;
      sent.add(action);
      fireAndForget(onboardingAnalysisService.sendOnboardingStepAction(stepId, action));
    },
    [sent, stepId],
  );
  useKeyboardShown(sendAnalysisAction);
  useVoiceProgress(sendAnalysisAction, voice);
  const sendExit = useCallback(() => {
    if (!sent.has(OnboardingStepActionName.ContinueClicked)) {
      sendAnalysisAction(OnboardingStepActionName.Exit);
    }
  }, [sent, sendAnalysisAction]);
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
        const screen = Dimensions.get("window");
        const isInside = x + width > 0 && y + height > 0 && x < screen.width && y < screen.height;
        if (width > 0 && height > 0 && isInside) {
          sendAnalysisAction(OnboardingStepActionName.SampleTextVisible);
        }
      }),
  };
}

/** The keyboard is there as soon as it answers. */
function useKeyboardShown(send: Send): void {
  useEffect(() => {
    let isOver = false;
    let count = 0;
    let timer: ReturnType<typeof setTimeout>;
    const ping = async () => {
      const { success } = await darwinEventBusService.pingApp("keyboard", {
        timeout: PING_TIMEOUT,
      });
      if (!success || isOver) return;
      isOver = true;
      clearTimeout(timer);
      send(OnboardingStepActionName.KeyboardShown);
    };
    const pingInTurn = () => {
      fireAndForget(ping());
      count++;
      if (count < MAX_PING_COUNT) timer = setTimeout(pingInTurn, BETWEEN_PINGS);
    };
    timer = setTimeout(pingInTurn, BEFORE_PING);
    const subscription = darwinEventBusService.addListener("onKeyboardDidAppear", ping);
    return () => {
      isOver = true;
      clearTimeout(timer);
      subscription.remove();
    };
  }, [send]);
}

function useVoiceProgress(send: Send, { isSuccessVoice, refinedText }: OnboardingVoice): void {
  const status = useVoiceRecorderState((state) => state.status);
  const earlier = useRef<VoiceRecorderStatusEnum>(undefined);
  useEffect(() => {
    const action = progressOf(earlier.current, status, refinedText);
    earlier.current = status;
    if (action) send(action);
  }, [status, refinedText, send]);
  useEffect(() => {
    if (isSuccessVoice && refinedText) send(OnboardingStepActionName.TextInserted);
  }, [isSuccessVoice, refinedText, send]);
}

function progressOf(
  earlier: VoiceRecorderStatusEnum | undefined,
  status: VoiceRecorderStatusEnum,
  refinedText: string,
): OnboardingStepActionName | undefined {
  if (status === RECORDING || status === STARTING) return OnboardingStepActionName.RecordingStarted;
  if (status === ERROR && (earlier === STARTING || earlier === RECORDING)) {
    return OnboardingStepActionName.RecordingStartFailed;
  }
  if (status === PROCESSING) return OnboardingStepActionName.TranscriptionStarted;
  if (earlier !== PROCESSING) return undefined;
  return status === SUCCESS && refinedText
    ? OnboardingStepActionName.TranscriptionCompleted
    : OnboardingStepActionName.TranscriptionFailed;
}
