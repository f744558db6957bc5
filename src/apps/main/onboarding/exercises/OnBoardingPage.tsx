import { type ReactNode, useRef } from "react";
import { KeyboardAvoidingView, View } from "react-native";
import dictateBackground from "../../../../assets/images/onboarding_start_dictate_background.png";
import editBackground from "../../../../assets/images/onboarding_start_edit_background.png";
import translateBackground from "../../../../assets/images/onboarding_start_translate_background.png";
import { darwinEventBusService } from "../../../../foundation/darwinEventBusService";
import { IS_ANDROID } from "../../../../foundation/platformConstants";
import { playHapticFeedback } from "../../../../foundation/playHapticFeedback";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useTranslation } from "../../../../i18n/i18n";
import {
  needsKeyboard,
  ONBOARDING_INPUT_VALUE_MAP,
  ONBOARDING_STEP_MAP as STEP,
} from "../../../../keyboard-engine/onboardingSteps";
import { TextInput, type TextInputInstance } from "../../../../ui/controls/TextInput";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { OnboardingProvider } from "../guide/OnboardingProvider";
import { SwitchKeyboardStep } from "../permissionSteps/SwitchKeyboardStep";
import { DictateStep } from "./DictateStep";
import { EditDictationStep } from "./EditDictationStep";
import { EditSelectedStep } from "./EditSelectedStep";
import { FinishStep } from "./FinishStep";
import { OnboardingStartNow } from "./OnboardingStartNow";
import { getCurrentStep, hasCompletedStep } from "./onboardingProgress";
import { SetTranslateLanguageStep } from "./SetTranslateLanguageStep";
import { TranslateStep } from "./TranslateStep";
import { type ExerciseNavigation, useExerciseNavigation } from "./useExerciseNavigation";

/**
 * Screen with the onboarding exercises. Displays the step that is stored in the settings, or asks
 * the user to select Talvoran as the current keyboard first.
 */
export function OnBoardingPage() {
  const hiddenInputRef = useRef<TextInputInstance>(null);
  const exerciseNavigation = useExerciseNavigation(() => hiddenInputRef.current?.focus());
  const { progress, isKeyboardReady, handleKeyboardActivated } = exerciseNavigation;
  return (
    <OnboardingProvider>
      <PageContainer className="bg-background-0">
        <KeyboardAvoidingView
          className="flex-1"
          // A step without a text field must not shrink while the keyboard is still closing or
          // already opening.
          enabled={!isKeyboardReady || needsKeyboard(getCurrentStep(progress))}
          behavior={IS_ANDROID && !isKeyboardReady ? "height" : "padding"}
        >
          <View className="absolute">
            <TextInput ref={hiddenInputRef} className="h-px w-px" tabIndex={-1} aria-hidden />
          </View>
          {isKeyboardReady ? (
            <CurrentStep key={getCurrentStep(progress)} {...exerciseNavigation} />
          ) : (
            <SwitchKeyboardStep onFinish={handleKeyboardActivated} />
          )}
        </KeyboardAvoidingView>
      </PageContainer>
    </OnboardingProvider>
  );
}

function CurrentStep({
  progress,
  goToPreviousStep,
  goToNextStep,
  completeExercise,
  finishOnboarding,
}: ExerciseNavigation) {
  const { t } = useTranslation();
  const step = getCurrentStep(progress);
  const renderIntro = (
    voiceFeature: "dictate" | "edit" | "translate",
    backgroundSource: number,
  ) => (
    <OnboardingStartNow
      title={t(`onboarding__start_${voiceFeature}__title`)}
      description={t(`onboarding__start_${voiceFeature}__description`)}
      backgroundSource={backgroundSource}
      onFinish={goToNextStep}
    />
  );
  const exerciseProps = {
    onBack: goToPreviousStep,
    onReset: playHapticFeedback,
    onFinish: goToNextStep,
    onSuccess: completeExercise,
    // A user who has already completed this step can continue without repeating it.
    disableFinish: hasCompletedStep(progress, step) ? false : undefined,
  };
  const stepRenderers: Record<number, () => ReactNode> = {
    [STEP.START_DICTATE]: () => renderIntro("dictate", dictateBackground),
    [STEP.DICTATE]: () => <DictateStep {...exerciseProps} />,
    [STEP.START_EDIT]: () => renderIntro("edit", editBackground),
    [STEP.EDIT_DICTATION]: () => (
      <EditDictationStep
        {...exerciseProps}
        defaultValue={ONBOARDING_INPUT_VALUE_MAP.EDIT_DICTATION}
        onReset={() => {
          fireAndForget(darwinEventBusService.emit("onResetRewriteOnboardingInput"));
          playHapticFeedback();
        }}
      />
    ),
    [STEP.EDIT_SELECTED]: () => (
      <EditSelectedStep
        {...exerciseProps}
        defaultValue={ONBOARDING_INPUT_VALUE_MAP.EDIT_SELECTED}
      />
    ),
    [STEP.START_TRANSLATE]: () => renderIntro("translate", translateBackground),
    [STEP.SET_TRANSLATE_LANGUAGE]: () => <SetTranslateLanguageStep onFinish={goToNextStep} />,
    [STEP.TRANSLATE]: () => <TranslateStep {...exerciseProps} />,
  };
  const renderStep = stepRenderers[step];
  return renderStep ? renderStep() : <FinishStep onFinish={finishOnboarding} />;
}
