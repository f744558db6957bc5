import { randomUUID } from "node:crypto";
import { createElement, type ReactNode, useEffect } from "react";
import type { View } from "react-native";
import { vi } from "vitest";
import type { SettingsChange } from "../../../../../phone/contract";
import { NEW_USER_SETTINGS } from "../../../../../phone/core/SettingsStore";
import { FaultyPhone } from "../../../../../phone/testing/FaultyPhone";
import { renderHook } from "../../../../../phone/testing/renderHook";
import type { TalvoranServer } from "../../../../../server/startTalvoranServer";
import type {
  AppSettings,
  StoredAppSettings,
} from "../../../../foundation/native/stored/AppSettings";
import {
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "../../../../foundation/native/stored/voiceEnums";
import { SETTINGS_VERSION } from "../../../../foundation/settings/appSettings";
import { ONBOARDING_STEP_MAP as STEP } from "../../../../keyboard-engine/onboardingSteps";
import { OnboardingStepViewedId } from "../../../../services/account/reports/onboardingStepNames";
import type { FakeNavigationRef } from "../../shell/testing/FakeNavigationRef";
import type { ExerciseNavigation } from "../exercises/useExerciseNavigation";

const loadMainApp = async () => ({
  ...(await import("../../shell/startup/AppInit")),
  ...(await import("../../shell/routing/useAppRouting")),
  ...(await import("../../shell/testing/FakeNavigationRef")),
  ...(await import("../exercises/onboardingProgress")),
  ...(await import("../exercises/useExerciseNavigation")),
  ...(await import("../exercises/useOnboardingAnalysis")),
  ...(await import("../exercises/useOnboardingVoice")),
  ...(await import("../permissions/permissionInfoActions")),
  ...(await import("../permissionSteps/useOnKeyboardActive")),
  ...(await import("../permissionSteps/useMissingPermission")),
  ...(await import("../survey/finishSurvey")),
  ...(await import("../upgrade/finishUpgradeIntro")),
  ...(await import("../../../../foundation/settings/appSettingsState")),
  ...(await import("../../../../services/account/dictionary/userDictionaryState")),
  ...(await import("../../../../services/account/userInfoState")),
  ...(await import("../../../../services/account/userSettingsState")),
});
const loadKeyboardApp = async () => ({
  ...(await import("../../../../foundation/darwinEventBusService")),
  ...(await import("../../../../services/voice/dictation")),
  ...(await import("../../../../services/voice/voiceRecorderStore")),
});

const STEP_VOICE_MODES: Record<number, VoiceSessionModeEnum | undefined> = {
  [STEP.DICTATE]: VoiceSessionModeEnum.TRANSCRIPT,
  [STEP.EDIT_DICTATION]: VoiceSessionModeEnum.COMMAND,
  [STEP.EDIT_SELECTED]: VoiceSessionModeEnum.COMMAND,
  [STEP.TRANSLATE]: VoiceSessionModeEnum.TRANSLATION,
};

const SURVEY_ANSWERS = {
  how_did_you_hear_about_us: "other",
  which_option_best_describes_your_role: "other",
};

const waitForNextEventLoopTurn = () => new Promise((resolve) => setImmediate(resolve));

/** Functions that simulate a press of a screen's main button and back button. */
interface PageActions {
  pressMainButton(): unknown;
  pressBackButton?(): unknown;
}

/**
 * Simulates a new user of the main app in tests. Runs the real hooks and actions of the onboarding
 * screens, but doesn't render their views.
 */
export class NewUser {
  readonly phone = new FaultyPhone(NEW_USER_SETTINGS);
  readonly pageActions: Record<string, PageActions | undefined> = {};
  main!: Awaited<ReturnType<typeof loadMainApp>>;
  keyboard!: Awaited<ReturnType<typeof loadKeyboardApp>>;
  /**
   * Saved settings in which `completedOnboardingStep` was lower than before. Tests expect this list
   * to be empty.
   */
  readonly progressRegressions: unknown[] = [];
  #completedStep = 0;
  #renderedPages?: ReturnType<typeof renderHook>;
  #renderedRoutes: unknown;

  /** `mocks` is the test's mock of the module that exports `navigationRef`. */
  constructor(private readonly mocks: { navigationRef: FakeNavigationRef }) {}

  /**
   * Signs the user in, and opens the main app. Before that, `preparePhone` can store data from
   * earlier use.
   */
  async start(
    server: TalvoranServer,
    settings: StoredAppSettings,
    preparePhone: (userId: string) => unknown = () => {},
  ): Promise<void> {
    const { phone } = this;
    const { link: _, ...auth } = server.signIn({ email: `${randomUUID()}@example.com` });
    const sharedStorage = {
      TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST: server.url,
      userInfo: { auth, user_id: auth.user_id },
    };
    const storedSettings = { settingsVersion: SETTINGS_VERSION, ...settings };
    await phone.backendModules.call("StorageModule", "set", ["shared", sharedStorage]);
    await phone.backendModules.call("StorageModule", "set", [
      "local",
      { "app-settings": storedSettings },
    ]);
    await preparePhone(auth.user_id);
    this.#completedStep = settings.completedOnboardingStep ?? 0;
    phone.onCallCompleted = (_app, callName, [, values]) => {
      if (callName !== "StorageModule.set") return;
      const savedSettings = (values as { "app-settings"?: AppSettings })["app-settings"];
      if (!savedSettings) return;
      const { completedOnboardingStep = 0 } = savedSettings;
      if (completedOnboardingStep < this.#completedStep)
        this.progressRegressions.push(savedSettings);
      this.#completedStep = completedOnboardingStep;
    };
    const keyboard = await phone.loadInApp("keyboard", loadKeyboardApp);
    const { darwinEventBusService } = keyboard;
    darwinEventBusService.addListener("onPingKeyboardApp", () =>
      darwinEventBusService.emit("onKeyboardAppPong"),
    );
    this.keyboard = keyboard;
    phone.showApp("main");
    await this.launchMainApp();
  }

  /** Launches the main app. If the app is already running, restarts it. */
  async launchMainApp(): Promise<void> {
    const main = await this.phone.loadInApp("main", loadMainApp);
    this.#renderedPages?.unmount();
    this.main = main;
    this.mocks.navigationRef = new main.FakeNavigationRef();
    this.#renderedPages = renderHook(
      () => {},
      () => [
        createElement(main.AppInit, { key: "init" }),
        ...this.mocks.navigationRef.routes.map((route) => {
          const Page = HEADLESS_PAGES[route.name];
          return Page && createElement(Page, { newUser: this, key: getPageKey(route) });
        }),
      ],
    );
  }

  /**
   * Kills the main app like Android kills a process: pending native calls and requests never
   * resolve.
   */
  killMainApp(): void {
    this.#renderedPages?.unmount();
    this.phone.connect("main");
  }

  /**
   * Advances the fake timers in steps. Before each step, waits for all pending responses of the
   * simulator and the server.
   */
  async advanceTime(durationMs: number, stepMs = 100): Promise<void> {
    const endTime = performance.now() + durationMs;
    do {
      for (let count = 0; count < 10; count++) await waitForNextEventLoopTurn();
      await this.phone.waitForAllResponses();
      this.#renderNewPages();
      vi.advanceTimersByTime(Math.min(durationMs, stepMs));
    } while (performance.now() < endTime);
  }

  /** Re-renders the app if the navigation state has changed. */
  #renderNewPages(): void {
    const { routes } = this.mocks.navigationRef;
    if (routes === this.#renderedRoutes) return;
    this.#renderedRoutes = routes;
    this.#renderedPages?.render();
  }

  get currentPage(): string {
    return this.mocks.navigationRef.routeNames.at(-1) ?? "";
  }

  /**
   * Completes the current step of the onboarding like a user, for example by granting a permission.
   */
  continueOnboarding(): unknown {
    this.phone.showApp("main");
    return this.pageActions[this.currentPage]?.pressMainButton();
  }

  /** Simulates a user who leaves the app, changes the system settings, and returns to the app. */
  changeSystemSettings(change: SettingsChange): void {
    this.phone.goHome();
    this.phone.settings.update(change);
    this.phone.showApp("main");
  }

  async answerMicrophonePrompt(choice: string): Promise<void> {
    const { phone } = this;
    const request = this.main.permissionInfoActions.requestMicrophonePermission();
    await new Promise((resolve) => setTimeout(resolve, 100));
    phone.prompts.resolveCurrentPrompt(choice);
    await request;
  }

  async dictateExercise(sessionMode = VoiceSessionModeEnum.TRANSCRIPT): Promise<void> {
    const { RECORDING, PROCESSING, SUCCESS, ERROR } = VoiceRecorderStatusEnum;
    const { online, keyboardEnabled, keyboardActive, permissions } = this.phone.settings.current;
    if (!keyboardEnabled || !keyboardActive) return;
    const isRecognized = online && permissions.microphone === "granted";
    const { useDictation } = this.keyboard;
    const audioId = randomUUID();
    for (const status of [RECORDING, PROCESSING, isRecognized ? SUCCESS : ERROR]) {
      const refinedText = status === SUCCESS ? "Hi Nora" : "";
      useDictation.setState({ timestamp: Date.now(), audioId, status, sessionMode, refinedText });
      await new Promise((resolve) => setTimeout(resolve, 100));
    }
  }
}

const pageKeys = new WeakMap<object, number>();
let nextPageKey = 0;

/**
 * Returns the React key of a screen. The key stays the same while the screen is in the navigation
 * stack, so that React doesn't remount it.
 */
function getPageKey(route: object): number {
  if (!pageKeys.has(route)) pageKeys.set(route, nextPageKey++);
  return pageKeys.get(route) ?? 0;
}

interface Props {
  newUser: NewUser;
}

const HEADLESS_PAGES: Record<string, ((props: Props) => ReactNode) | undefined> = {
  Init,
  UpgradeIntro,
  PermissionAccess,
  Onboarding,
  Survey,
};

function Init({ newUser }: Props) {
  newUser.main.useAppRouting();
  return null;
}

function UpgradeIntro({ newUser }: Props) {
  newUser.pageActions.UpgradeIntro = { pressMainButton: () => newUser.main.finishUpgradeIntro() };
  return null;
}

function PermissionAccess({ newUser }: Props) {
  const { main, pageActions, phone } = newUser;
  const missingPermission = main.useMissingPermission();
  const grantPermissionActions = {
    private: () => main.appSettingsActions.updateAppSettings({ hasAllowPrivate: true }),
    async microphone() {
      await newUser.answerMicrophonePrompt("While using the app");
      if (phone.settings.current.permissions.microphone === "granted") return;
      newUser.changeSystemSettings({ permissions: { microphone: "granted" } });
    },
    keyboard: () => newUser.changeSystemSettings({ keyboardEnabled: true }),
    fullAccess: () => {},
  };
  pageActions.PermissionAccess = missingPermission && {
    pressMainButton: grantPermissionActions[missingPermission],
  };
  return null;
}

function Onboarding({ newUser }: Props) {
  const exerciseNavigation = newUser.main.useExerciseNavigation(() => {});
  if (!exerciseNavigation.isKeyboardReady) {
    return createElement(SwitchKeyboard, {
      newUser,
      onFinish: exerciseNavigation.handleKeyboardActivated,
    });
  }
  const step = newUser.main.getCurrentStep(exerciseNavigation.progress);
  const ExercisePage = step === STEP.DICTATE ? DictateExercise : Exercise;
  return createElement(ExercisePage, { newUser, key: step, ...exerciseNavigation });
}

/** First exercise. Unlike the others, it reports the user's actions to the server. */
function DictateExercise({ newUser, ...exerciseNavigation }: Props & ExerciseNavigation) {
  const { sendContinueClicked, onSampleTextViewLayout } = newUser.main.useOnboardingAnalysis({
    stepId: OnboardingStepViewedId.DictateSample,
    voiceSessionMode: VoiceSessionModeEnum.TRANSCRIPT,
    sampleTextViewRef: { current: SAMPLE_TEXT_VIEW },
  });
  useEffect(() => {
    // React Native reports the layout shortly after the render.
    const timer = setTimeout(onSampleTextViewLayout, 20);
    return () => clearTimeout(timer);
  });
  const goToNextStep = () => {
    sendContinueClicked();
    exerciseNavigation.goToNextStep();
  };
  return createElement(Exercise, { newUser, ...exerciseNavigation, goToNextStep });
}

const SAMPLE_TEXT_VIEW = {
  measureInWindow: (callback: (...bounds: number[]) => void) => callback(24, 100, 312, 96),
} as unknown as View;

function SwitchKeyboard({ newUser, onFinish }: Props & { onFinish(): void }) {
  const { main, pageActions, phone } = newUser;
  main.useOnKeyboardActive(onFinish);
  pageActions.Onboarding = {
    pressMainButton: () => phone.settings.update({ keyboardActive: true }),
  };
  return null;
}

function Exercise({ newUser, ...exerciseNavigation }: Props & ExerciseNavigation) {
  const { main, pageActions } = newUser;
  const { progress, goToPreviousStep, goToNextStep, completeExercise, finishOnboarding } =
    exerciseNavigation;
  const step = main.getCurrentStep(progress);
  const sessionMode = STEP_VOICE_MODES[step];
  const voice = main.useOnboardingVoice(sessionMode ?? VoiceSessionModeEnum.TRANSCRIPT);
  const { isSuccess, onReset } = main.useSampleCompletion(voice, { onSuccess: completeExercise });
  const targetLanguages = main.useUserInfoState(
    (user) => user.translation_settings?.target_languages,
  );
  const isExercise = step >= STEP.START_DICTATE && step < STEP.FINISH;
  pageActions.Onboarding = {
    pressMainButton() {
      if (!isExercise) return finishOnboarding();
      if (sessionMode && !isSuccess && !main.hasCompletedStep(progress, step))
        return newUser.dictateExercise(sessionMode);
      if (step !== STEP.SET_TRANSLATE_LANGUAGE || targetLanguages?.[0]) return goToNextStep();
      return main.userInfoActions.updateTranslationLanguage("de");
    },
    pressBackButton: sessionMode && (isSuccess ? onReset : goToPreviousStep),
  };
  return null;
}

function Survey({ newUser }: Props) {
  newUser.pageActions.Survey = { pressMainButton: () => newUser.main.finishSurvey(SURVEY_ANSWERS) };
  return null;
}
