import { useEffect, useRef } from "react";
import type { AppOnboardingProgress } from "../../foundation/native/stored/AppOnboardingState";
import {
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "../../foundation/native/stored/voiceEnums";
import { useAppOnboardingState } from "../../foundation/state/appOnboardingState";
import { useVoiceRecorderState } from "../../services/voice/voiceRecorderStore";
import { useKeyboardContext } from "../host/keyboardContext";
import { ONBOARDING_STEP_MAP, type OnboardingStep } from "../onboardingSteps";
import { voiceTooltipActions } from "./voiceTooltipState";

const { DICTATE, EDIT_DICTATION, EDIT_SELECTED, TRANSLATE } = ONBOARDING_STEP_MAP;
const { IDLE, SUCCESS, RECORDING } = VoiceRecorderStatusEnum;
const { hideAllTooltip, ...tips } = voiceTooltipActions;

interface OnboardingTip {
  step: OnboardingStep;
  /** The flag that is set when the user has followed the tip. */
  completionFlag: keyof AppOnboardingProgress;
  showTip(): void;
}

interface FinishTip extends OnboardingTip {
  sessionMode: VoiceSessionModeEnum;
  /** The tip appears after this recording time, because the user may not know how to finish. */
  delayMs: number;
}

const START_TIPS: OnboardingTip[] = [
  { step: DICTATE, completionFlag: "hasStartDictation", showTip: tips.showStartDictationTip },
  {
    step: EDIT_DICTATION,
    completionFlag: "hasStartEditDictation",
    showTip: tips.showStartEditDictationTip,
  },
  {
    step: EDIT_SELECTED,
    completionFlag: "hasStartEditSelected",
    showTip: tips.showStartEditSelectedTip,
  },
  { step: TRANSLATE, completionFlag: "hasStartTranslation", showTip: tips.showStartTranslationTip },
];

const FINISH_DICTATION_TIP: FinishTip = {
  step: DICTATE,
  sessionMode: VoiceSessionModeEnum.TRANSCRIPT,
  completionFlag: "hasFinishDictation",
  delayMs: 8500,
  showTip: tips.showFinishDictationTip,
};
const FINISH_EDIT_DICTATION_TIP: FinishTip = {
  step: EDIT_DICTATION,
  sessionMode: VoiceSessionModeEnum.COMMAND,
  completionFlag: "hasFinishEditDictation",
  delayMs: 3500,
  showTip: tips.showFinishEditDictationTip,
};
const FINISH_EDIT_SELECTED_TIP: FinishTip = {
  step: EDIT_SELECTED,
  sessionMode: VoiceSessionModeEnum.COMMAND,
  completionFlag: "hasFinishEditSelected",
  delayMs: 3500,
  showTip: tips.showFinishEditSelectedTip,
};
const FINISH_TRANSLATION_TIP: FinishTip = {
  step: TRANSLATE,
  sessionMode: VoiceSessionModeEnum.TRANSLATION,
  completionFlag: "hasFinishTranslation",
  delayMs: 4500,
  showTip: tips.showFinishTranslationTip,
};

/**
 * Displays the onboarding tips. `useHideTipsOnStepBack` must come after `useStartTips`, because it
 * also has to hide the tip that `useStartTips` has just displayed.
 */
export function useInitVoiceTooltip(): void {
  useEffect(hideAllTooltip, []);
  useStartTips();
  useHideTipsOnStepBack();
  useFinishTip(FINISH_DICTATION_TIP);
  useFinishTip(FINISH_EDIT_DICTATION_TIP);
  useFinishTip(FINISH_EDIT_SELECTED_TIP);
  useFinishTip(FINISH_TRANSLATION_TIP);
}

function useStartTips(): void {
  const { isSelfApp } = useKeyboardContext();
  const isInactive = useVoiceRecorderState(({ status }) => status === IDLE || status === SUCCESS);
  const tip = useAppOnboardingState((progress) =>
    START_TIPS.find(
      ({ step, completionFlag }) =>
        step === progress.currentOnboardingStep && !progress[completionFlag],
    ),
  );
  const visibleTip = isSelfApp && isInactive ? tip : undefined;
  const step = useAppOnboardingState((state) => state.currentOnboardingStep);
  // Hide a tip when its onboarding step ends, but not as soon as the user follows it.
  useEffect(() => (step === undefined ? undefined : hideAllTooltip), [step]);
  useEffect(() => visibleTip?.showTip(), [visibleTip]);
}

function useHideTipsOnStepBack(): void {
  const { isSelfApp } = useKeyboardContext();
  const step = useAppOnboardingState((state) => state.currentOnboardingStep);
  const previousStep = useRef(step);
  useEffect(() => {
    if (isSelfApp && step === EDIT_DICTATION && previousStep.current === EDIT_SELECTED) {
      hideAllTooltip();
    }
    previousStep.current = step;
  }, [isSelfApp, step]);
}

function useFinishTip(tip: FinishTip): void {
  const isRecording = useVoiceRecorderState(({ status }) => status === RECORDING);
  const isMatchingMode = useVoiceRecorderState(
    ({ sessionMode }) => sessionMode === tip.sessionMode,
  );
  const isCurrentStep = useAppOnboardingState((state) => state.currentOnboardingStep === tip.step);
  const isCompleted = useAppOnboardingState((state) => state[tip.completionFlag]);
  useEffect(() => {
    if (!isRecording || !isMatchingMode || !isCurrentStep || isCompleted) return;
    const timer = setTimeout(tip.showTip, tip.delayMs);
    return () => {
      clearTimeout(timer);
      hideAllTooltip();
    };
  }, [tip, isRecording, isMatchingMode, isCurrentStep, isCompleted]);
}
