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

interface Tip {
  step: OnboardingStep;
  /** Set once the person has done what the tip says. */
  done: keyof AppOnboardingProgress;
  show(): void;
}

interface FinishTip extends Tip {
  sessionMode: VoiceSessionModeEnum;
  /** So long a person speaks before they wonder how to end. */
  delay: number;
}

const START_TIPS: Tip[] = [
  { step: DICTATE, done: "hasStartDictation", show: tips.showStartDictationTip },
  { step: EDIT_DICTATION, done: "hasStartEditDictation", show: tips.showStartEditDictationTip },
  { step: EDIT_SELECTED, done: "hasStartEditSelected", show: tips.showStartEditSelectedTip },
  { step: TRANSLATE, done: "hasStartTranslation", show: tips.showStartTranslationTip },
];

const FINISH_DICTATION: FinishTip = {
  step: DICTATE,
  sessionMode: VoiceSessionModeEnum.TRANSCRIPT,
  done: "hasFinishDictation",
  delay: 8500,
  show: tips.showFinishDictationTip,
};
const FINISH_EDIT_DICTATION: FinishTip = {
  step: EDIT_DICTATION,
  sessionMode: VoiceSessionModeEnum.COMMAND,
  done: "hasFinishEditDictation",
  delay: 3500,
  show: tips.showFinishEditDictationTip,
};
const FINISH_EDIT_SELECTED: FinishTip = {
  step: EDIT_SELECTED,
  sessionMode: VoiceSessionModeEnum.COMMAND,
  done: "hasFinishEditSelected",
  delay: 3500,
  show: tips.showFinishEditSelectedTip,
};
const FINISH_TRANSLATION: FinishTip = {
  step: TRANSLATE,
  sessionMode: VoiceSessionModeEnum.TRANSLATION,
  done: "hasFinishTranslation",
  delay: 4500,
  show: tips.showFinishTranslationTip,
};

/**
 * Decides which tip of the onboarding shows. The order of the effects counts:
 * a step back hides even the tip that the effect before it has just shown.
 */
export function useInitVoiceTooltip(): void {
  useEffect(hideAllTooltip, []);
  useStartTips();
  useStepBack();
  useFinishTip(FINISH_DICTATION);
  useFinishTip(FINISH_EDIT_DICTATION);
  useFinishTip(FINISH_EDIT_SELECTED);
  useFinishTip(FINISH_TRANSLATION);
}

function useStartTips(): void {
  const { isSelfApp } = useKeyboardContext();
  const isAtRest = useVoiceRecorderState(({ status }) => status === IDLE || status === SUCCESS);
  const tip = useAppOnboardingState((progress) =>
    START_TIPS.find(({ step, done }) => step === progress.currentOnboardingStep && !progress[done]),
  );
  const due = isSelfApp && isAtRest ? tip : undefined;
  const step = useAppOnboardingState((state) => state.currentOnboardingStep);
  // A tip stays while people do what it says, and no longer than its step.
  useEffect(() => (step === undefined ? undefined : hideAllTooltip), [step]);
  useEffect(() => due?.show(), [due]);
}

function useStepBack(): void {
  const { isSelfApp } = useKeyboardContext();
  const step = useAppOnboardingState((state) => state.currentOnboardingStep);
  const lastStep = useRef(step);
  useEffect(() => {
    if (isSelfApp && step === EDIT_DICTATION && lastStep.current === EDIT_SELECTED) {
      hideAllTooltip();
    }
    lastStep.current = step;
  }, [isSelfApp, step]);
}

function useFinishTip(tip: FinishTip): void {
  const isRecording = useVoiceRecorderState(({ status }) => status === RECORDING);
  const isSession = useVoiceRecorderState(({ sessionMode }) => sessionMode === tip.sessionMode);
  const isStep = useAppOnboardingState((state) => state.currentOnboardingStep === tip.step);
  const isDone = useAppOnboardingState((state) => state[tip.done]);
  useEffect(() => {
    if (!isRecording || !isSession || !isStep || isDone) return;
    const timer = setTimeout(tip.show, tip.delay);
    return () => {
      clearTimeout(timer);
      hideAllTooltip();
    };
  }, [tip, isRecording, isSession, isStep, isDone]);
}
