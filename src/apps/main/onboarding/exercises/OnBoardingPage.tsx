import { type ReactNode, type RefObject, useEffect, useRef, useState } from "react";
import { AppState, Keyboard, KeyboardAvoidingView, View } from "react-native";
import dictateBackground from "../../../../assets/images/onboarding_start_dictate_background.png";
import editBackground from "../../../../assets/images/onboarding_start_edit_background.png";
import translateBackground from "../../../../assets/images/onboarding_start_translate_background.png";
import { darwinEventBusService } from "../../../../foundation/darwinEventBusService";
import { keyboardStatusService } from "../../../../foundation/keyboardStatusService";
import { IS_ANDROID, IS_IOS } from "../../../../foundation/platformConstants";
import { playImpact } from "../../../../foundation/playImpact";
import {
  appSettingsActions,
  useAppSettingsState,
} from "../../../../foundation/settings/appSettingsState";
import { appOnboardingStateActions } from "../../../../foundation/state/appOnboardingState";
import { runBeside } from "../../../../foundation/tasks/runBeside";
import { useTranslation } from "../../../../i18n/i18n";
import {
  ONBOARDING_ENABLE_KEYBOARD_STEPS,
  ONBOARDING_INPUT_VALUE_MAP,
  ONBOARDING_STEP_MAP,
  type OnboardingStep,
} from "../../../../keyboard-engine/onboardingSteps";
import { onboardingAnalysisService } from "../../../../services/account/onboardingAnalysisService";
import { OnboardingStepViewedId } from "../../../../services/account/onboardingStepNames";
import { onboardingSurveyActions } from "../../../../services/account/onboardingSurveyActions";
import { type TextBox, TextInput } from "../../../../ui/controls/TextInput";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";
import { runAsked } from "../../../../ui/overlays/runAsked";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { navigationRef } from "../../shell/navigation/navigationRef";
import { OnboardingProvider } from "../guide/OnboardingProvider";
import { SwitchKeyboardStep } from "../permissionSteps/SwitchKeyboardStep";
import { DictateStep } from "./DictateStep";
import { EditDictationStep } from "./EditDictationStep";
import { EditSelectedStep } from "./EditSelectedStep";
import { FinishStep } from "./FinishStep";
import { OnboardingStartNow } from "./OnboardingStartNow";
import { SetTranslateLanguageStep } from "./SetTranslateLanguageStep";
import {
  completeOnboarding,
  completeStep,
  currentStepOf,
  hasCompleted,
  type Progress,
  stepAfter,
  stepBefore,
} from "./stepMoves";
import { TranslateStep } from "./TranslateStep";

const STEP = ONBOARDING_STEP_MAP;
const BETWEEN_CHECKS = 1000;

const needsKeyboard = (step: number) =>
  ONBOARDING_ENABLE_KEYBOARD_STEPS.includes(step as OnboardingStep);

const store = (change: Progress & { hasActiveKeyboard?: boolean }) =>
  runAsked(appSettingsActions.updateAppSettings(change));

const VIEWED_IDS: Record<number, OnboardingStepViewedId | undefined> = {
  [STEP.START_DICTATE]: OnboardingStepViewedId.DictateIntro,
  [STEP.DICTATE]: OnboardingStepViewedId.DictateSample,
  [STEP.START_EDIT]: OnboardingStepViewedId.EditIntro,
  [STEP.EDIT_SELECTED]: OnboardingStepViewedId.EditSample,
  [STEP.START_TRANSLATE]: OnboardingStepViewedId.TranslateIntro,
  [STEP.SET_TRANSLATE_LANGUAGE]: OnboardingStepViewedId.TranslateTargetLanguage,
  [STEP.TRANSLATE]: OnboardingStepViewedId.TranslateSample,
  [STEP.FINISH]: OnboardingStepViewedId.FeatureOverview,
};

/** The exercises, one at a time: the settings hold where somebody stands. */
export function OnBoardingPage() {
  const progress = useAppSettingsState();
  const step = currentStepOf(progress);
  const hiddenRef = useRef<TextBox>(null);
  const [isKeyboardReady, setKeyboardReady] = useKeyboardWatch(step, hiddenRef);
  useShownStep(step, isKeyboardReady);

  const takeKeyboard = () => {
    store({ hasActiveKeyboard: true });
    setKeyboardReady(true);
    playImpact();
    if (needsKeyboard(step)) hiddenRef.current?.focus();
  };
  const goTo = (target: number | undefined, change?: Partial<Progress>) => {
    playImpact();
    if (target === undefined) return;
    // The keyboard comes up while the page changes.
    if (needsKeyboard(target)) hiddenRef.current?.focus();
    store({ ...change, currentOnboardingStep: target });
  };
  return (
    <OnboardingProvider>
      <PageContainer className="bg-background-0">
        <KeyboardAvoidingView
          className="flex-1"
          behavior={IS_ANDROID && !isKeyboardReady ? "height" : "padding"}
        >
          <View className="absolute">
            <TextInput ref={hiddenRef} className="h-0 w-0 p-0" tabIndex={-1} />
          </View>
          {isKeyboardReady ? (
            <CurrentStep
              key={step}
              progress={progress}
              onBack={() => goTo(stepBefore(step))}
              onForward={() => goTo(stepAfter(step), completeStep(progress))}
            />
          ) : (
            <SwitchKeyboardStep onFinish={takeKeyboard} />
          )}
        </KeyboardAvoidingView>
      </PageContainer>
    </OnboardingProvider>
  );
}

function CurrentStep(props: { progress: Progress; onBack(): void; onForward(): void }) {
  const { progress, onBack, onForward } = props;
  const { t } = useTranslation();
  const step = currentStepOf(progress);
  const intro = (name: "dictate" | "edit" | "translate", backgroundSource: number) => (
    <OnboardingStartNow
      title={t(`onboarding__start_${name}__title`)}
      description={t(`onboarding__start_${name}__description`)}
      backgroundSource={backgroundSource}
      onFinish={onForward}
    />
  );
  const exercise = {
    onBack,
    onReset: playImpact,
    onFinish: onForward,
    onSuccess: () => store(completeStep(progress)),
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
          runBeside(darwinEventBusService.emit("onResetRewriteOnboardingInput"));
          playImpact();
        }}
      />
    ),
    [STEP.EDIT_SELECTED]: () => (
      <EditSelectedStep {...exercise} defaultValue={ONBOARDING_INPUT_VALUE_MAP.EDIT_SELECTED} />
    ),
    [STEP.START_TRANSLATE]: () => intro("translate", translateBackground),
    [STEP.SET_TRANSLATE_LANGUAGE]: () => <SetTranslateLanguageStep onFinish={onForward} />,
    [STEP.TRANSLATE]: () => <TranslateStep {...exercise} />,
  };
  const drawStep = screens[step];
  return drawStep ? drawStep() : <FinishStep onFinish={() => runAsked(finish(progress))} />;
}

async function finish(progress: Progress): Promise<void> {
  playImpact();
  const isSubmitted = await onboardingSurveyActions.checkOnboardingSurveySubmitted();
  await appSettingsActions.updateAppSettings(completeOnboarding(progress, isSubmitted));
  const routes = [{ name: "Init" as const }, { name: "Survey" as const }];
  navigationRef.reset({ routes: isSubmitted ? routes.slice(0, 1) : routes });
}

/** The keyboard knows which exercise is on screen, and the server who has seen it. */
function useShownStep(step: number, isKeyboardReady: boolean): void {
  useEffect(() => {
    const { updateAppOnboardingState } = appOnboardingStateActions;
    runBeside(updateAppOnboardingState({ currentOnboardingStep: step }));
  }, [step]);
  useEffect(() => () => runBeside(appOnboardingStateActions.keepOnboardingProgress()), []);
  const id = isKeyboardReady ? VIEWED_IDS[step] : OnboardingStepViewedId.SwitchKeyboard;
  useEffect(() => {
    if (id) runBeside(onboardingAnalysisService.sendOnboardingStepViewed(id));
  }, [id]);
}

/** Without Talvoran's keyboard an exercise cannot be done: people choose it again first. */
function useKeyboardWatch(step: number, hiddenRef: RefObject<TextBox | null>) {
  const [isReady, setReady] = useState(
    () => useAppSettingsState.getState().hasActiveKeyboard === true,
  );
  const latestReady = useLatestRef(isReady);
  const isWatching = isReady && needsKeyboard(step);
  useEffect(() => {
    if (!isWatching) return;
    let isChecking = false;
    const check = async () => {
      if (isChecking || AppState.currentState !== "active") return;
      isChecking = true;
      try {
        if (await keyboardStatusService.isKeyboardActive()) return;
        if (IS_IOS && latestReady.current) hiddenRef.current?.focus();
        setReady(false);
      } catch (error) {
        console.error("[Onboarding] check keyboard failed", error);
      } finally {
        isChecking = false;
      }
    };
    runBeside(check());
    const timer = setInterval(() => runBeside(check()), BETWEEN_CHECKS);
    const subscription = Keyboard.addListener("keyboardDidShow", () => runBeside(check()));
    return () => {
      clearInterval(timer);
      subscription.remove();
    };
  }, [isWatching, latestReady, hiddenRef]);
  return [isReady, setReady] as const;
}
