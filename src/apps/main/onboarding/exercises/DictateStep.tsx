import { useRef } from "react";
import type { View } from "react-native";
import { VoiceSessionModeEnum } from "../../../../foundation/native/stored/voiceEnums";
import { useTranslation } from "../../../../i18n/i18n";
import { OnboardingStepViewedId } from "../../../../services/account/reports/onboardingStepNames";
import { OnboardingStep, type OnboardingStepProps } from "./OnboardingStep";
import { OnboardingSampleKeyEnum, useOnboardingSampleText } from "./onboardingSample";
import { useMockHostApp } from "./useMockHostApp";
import { useOnboardingAnalysis } from "./useOnboardingAnalysis";
import { useSampleCompletion } from "./useOnboardingVoice";

export interface ExerciseStepProps extends OnboardingStepProps {
  onSuccess(refinedText: string): void;
}

/** Exercise in which the user dictates a short message. */
export function DictateStep({ onSuccess, onReset, onFinish, ...stepProps }: ExerciseStepProps) {
  const { t } = useTranslation();
  const sampleTextViewRef = useRef<View>(null);
  const { sendContinueClicked, onSampleTextViewLayout, ...voice } = useOnboardingAnalysis({
    stepId: OnboardingStepViewedId.DictateSample,
    voiceSessionMode: VoiceSessionModeEnum.TRANSCRIPT,
    sampleTextViewRef,
  });
  const sampleProps = useSampleCompletion(voice, { onSuccess, onReset });
  useMockHostApp("Gmail", "com.google.Gmail");
  return (
    <OnboardingStep
      {...stepProps}
      templateText={useOnboardingSampleText(OnboardingSampleKeyEnum.DICTATE)}
      templateTextViewRef={sampleTextViewRef}
      onTemplateTextViewLayout={onSampleTextViewLayout}
      successText={t("onboarding__dictate_step__success_text")}
      {...sampleProps}
      onFinish={(text) => {
        sendContinueClicked();
        onFinish?.(text);
      }}
    />
  );
}
