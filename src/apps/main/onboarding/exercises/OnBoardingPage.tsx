import { type ReactNode, useRef } from "react";
import { KeyboardAvoidingView, View } from "react-native";
import dictateBackground from "../../../../assets/images/onboarding_start_dictate_background.png";
import editBackground from "../../../../assets/images/onboarding_start_edit_background.png";
import translateBackground from "../../../../assets/images/onboarding_start_translate_background.png";
import { darwinEventBusService } from "../../../../foundation/darwinEventBusService";
import { IS_ANDROID } from "../../../../foundation/platformConstants";
import { playImpact } from "../../../../foundation/playImpact";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useTranslation } from "../../../../i18n/i18n";
import {
  ONBOARDING_INPUT_VALUE_MAP,
  ONBOARDING_STEP_MAP as STEP,
} from "../../../../keyboard-engine/onboardingSteps";
import { type TextBox, TextInput } from "../../../../ui/controls/TextInput";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { OnboardingProvider } from "../guide/OnboardingProvider";
import { SwitchKeyboardStep } from "../permissionSteps/SwitchKeyboardStep";
import { DictateStep } from "./DictateStep";
import { EditDictationStep } from "./EditDictationStep";
import { EditSelectedStep } from "./EditSelectedStep";
import { FinishStep } from "./FinishStep";
import { OnboardingStartNow } from "./OnboardingStartNow";
import { SetTranslateLanguageStep } from "./SetTranslateLanguageStep";
import { currentStepOf, hasCompleted } from "./stepMoves";
import { TranslateStep } from "./TranslateStep";
import { type Exercises, useExercises } from "./useExercises";

/** The exercises, one at a time: the settings hold where somebody stands. */
export function OnBoardingPage() {
  const hiddenRef = useRef<TextBox>(null);
  const exercises = useExercises(() => hiddenRef.current?.focus());
  const { progress, isKeyboardReady, takeKeyboard } = exercises;
  return (
    <OnboardingProvider>
      <PageContainer className="bg-background-0">
        <KeyboardAvoidingView
          className="flex-1"
          behavior={IS_ANDROID && !isKeyboardReady ? "height" : "padding"}
        >
          <View className="absolute">
            <TextInput ref={hiddenRef} className="h-px w-px" tabIndex={-1} aria-hidden />
          </View>
          {isKeyboardReady ? (
            <CurrentStep key={currentStepOf(progress)} {...exercises} />
          ) : (
            <SwitchKeyboardStep onFinish={takeKeyboard} />
          )}
        </KeyboardAvoidingView>
      </PageContainer>
    </OnboardingProvider>
  );
}

function CurrentStep({ progress, goBack, goOn, succeed, finish }: Exercises) {
  const { t } = useTranslation();
  const step = currentStepOf(progress);
  const intro = (name: "dictate" | "edit" | "translate", backgroundSource: number) => (
    <OnboardingStartNow
      title={t(`onboarding__start_${name}__title`)}
      description={t(`onboarding__start_${name}__description`)}
      backgroundSource={backgroundSource}
      onFinish={goOn}
    />
  );
  const exercise = {
    onBack: goBack,
    onReset: playImpact,
    onFinish: goOn,
    onSuccess: succeed,
    // Who has done it before need not do it again.
    disableFinish: hasCompleted(progress, step) ? false : undefined,
  };
  const screens: Record<number, () => ReactNode> = {
    [STEP.START_DICTATE]: () => intro("dictate", dictateBackground),
    [STEP.DICTATE]: () => <DictateStep {...exercise} />,
    [STEP.START_EDIT]: () => intro("edit", editBackground),
    [STEP.EDIT_DICTATION]: () => (
      <EditDictationStep
        {...exercise}
        defaultValue={ONBOARDING_INPUT_VALUE_MAP.EDIT_DICTATION}
        onReset={() => {
          fireAndForget(darwinEventBusService.emit("onResetRewriteOnboardingInput"));
          playImpact();
        }}
      />
    ),
    [STEP.EDIT_SELECTED]: () => (
      <EditSelectedStep {...exercise} defaultValue={ONBOARDING_INPUT_VALUE_MAP.EDIT_SELECTED} />
    ),
    [STEP.START_TRANSLATE]: () => intro("translate", translateBackground),
    [STEP.SET_TRANSLATE_LANGUAGE]: () => <SetTranslateLanguageStep onFinish={goOn} />,
    [STEP.TRANSLATE]: () => <TranslateStep {...exercise} />,
  };
  const drawStep = screens[step];
  return drawStep ? drawStep() : <FinishStep onFinish={finish} />;
}
