import { randomUUID } from "node:crypto";
import { createElement, type ReactNode, useEffect } from "react";
import type { View } from "react-native";
import { vi } from "vitest";
import type { SettingsChange } from "../../../../../phone/contract";
import { NEWCOMERS_SETTINGS } from "../../../../../phone/core/Settings";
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
import type { Pages } from "../../shell/testing/Pages";
import type { Exercises } from "../exercises/useExercises";

const loadMain = async () => ({
  ...(await import("../../shell/startup/AppInit")),
  ...(await import("../../shell/firstRoute/useFirstRoute")),
  ...(await import("../../shell/testing/Pages")),
  ...(await import("../exercises/stepMoves")),
  ...(await import("../exercises/useExercises")),
  ...(await import("../exercises/useOnboardingAnalysis")),
  ...(await import("../exercises/useOnboardingVoice")),
  ...(await import("../permissions/permissionInfoActions")),
  ...(await import("../permissionSteps/useKeyboardChosen")),
  ...(await import("../permissionSteps/useMissingPermission")),
  ...(await import("../survey/finishSurvey")),
  ...(await import("../upgrade/explore")),
  ...(await import("../../../../foundation/settings/appSettingsState")),
  ...(await import("../../../../services/account/dictionary/userDictionaryState")),
  ...(await import("../../../../services/account/userInfoState")),
  ...(await import("../../../../services/account/userSettingsState")),
});
const loadKeyboard = async () => ({
  ...(await import("../../../../foundation/darwinEventBusService")),
  ...(await import("../../../../services/voice/dictation")),
  ...(await import("../../../../services/voice/voiceRecorderStore")),
});

const SPOKEN: Record<number, VoiceSessionModeEnum | undefined> = {
  [STEP.DICTATE]: VoiceSessionModeEnum.TRANSCRIPT,
  [STEP.EDIT_DICTATION]: VoiceSessionModeEnum.COMMAND,
  [STEP.EDIT_SELECTED]: VoiceSessionModeEnum.COMMAND,
  [STEP.TRANSLATE]: VoiceSessionModeEnum.TRANSLATION,
};

const ANSWERS = {
  how_did_you_hear_about_us: "other",
  which_option_best_describes_your_role: "other",
};

const turn = () => new Promise((resolve) => setImmediate(resolve));

/** What a page in front offers to a finger. */
interface Offer {
  next(): unknown;
  back?(): unknown;
}

/** Somebody with a new phone. Its pages work as always, but nobody draws them. */
export class NewUser {
  readonly phone = new FaultyPhone(NEWCOMERS_SETTINGS);
  readonly offers: Record<string, Offer | undefined> = {};
  main!: Awaited<ReturnType<typeof loadMain>>;
  keyboard!: Awaited<ReturnType<typeof loadKeyboard>>;
  /** The records that took back what was completed. */
  readonly falls: unknown[] = [];
  #completed = 0;
  #screen?: ReturnType<typeof renderHook>;
  #drawn: unknown;

  /** `pages` is what stands for the module of `navigationRef`. */
  constructor(private readonly pages: { navigationRef: Pages }) {}

  /** `prepare` leaves on the phone what this person has from before. */
  async start(
    server: TalvoranServer,
    settings: StoredAppSettings,
    prepare: (userId: string) => unknown = () => {},
  ): Promise<void> {
    const { phone } = this;
    const { link: _, ...auth } = server.signIn({ email: `${randomUUID()}@example.com` });
    const shared = {
      TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST: server.url,
      userInfo: { auth, user_id: auth.user_id },
    };
    const stored = { settingsVersion: SETTINGS_VERSION, ...settings };
    await phone.own.call("StorageModule", "set", ["shared", shared]);
    await phone.own.call("StorageModule", "set", ["local", { "app-settings": stored }]);
    await prepare(auth.user_id);
    this.#completed = settings.completedOnboardingStep ?? 0;
    phone.onStep = (_app, step, [, change]) => {
      if (step !== "StorageModule.set") return;
      const stored = (change as { "app-settings"?: AppSettings })["app-settings"];
      if (!stored) return;
      const { completedOnboardingStep = 0 } = stored;
      if (completedOnboardingStep < this.#completed) this.falls.push(stored);
      this.#completed = completedOnboardingStep;
    };
    const keyboard = await phone.run("keyboard", loadKeyboard);
    const { darwinEventBusService } = keyboard;
    darwinEventBusService.addListener("onPingKeyboardApp", () =>
      darwinEventBusService.emit("onKeyboardAppPong"),
    );
    this.keyboard = keyboard;
    phone.show("main");
    await this.open();
  }

  /** Also ends the app that was open. */
  async open(): Promise<void> {
    const main = await this.phone.run("main", loadMain);
    this.#screen?.unmount();
    this.main = main;
    this.pages.navigationRef = new main.Pages();
    this.#screen = renderHook(
      () => {},
      () => [
        createElement(main.AppInit, { key: "init" }),
        ...this.pages.navigationRef.routes.map((page) => {
          const Screen = SCREENS[page.name];
          return Screen && createElement(Screen, { newcomer: this, key: keyOf(page) });
        }),
      ],
    );
  }

  /** Leaves nothing open, as the phone does with an app that it ends. */
  close(): void {
    this.#screen?.unmount();
    this.phone.connect("main");
  }

  /** Time passes on the test's clock, with turns for the phone and the network. */
  async live(milliseconds: number, step = 100): Promise<void> {
    const end = performance.now() + milliseconds;
    do {
      for (let count = 0; count < 10; count++) await turn();
      await this.phone.allResponded();
      this.#draw();
      vi.advanceTimersByTime(Math.min(milliseconds, step));
    } while (performance.now() < end);
  }

  /** The pages that others have opened meanwhile. */
  #draw(): void {
    const { routes } = this.pages.navigationRef;
    if (routes === this.#drawn) return;
    this.#drawn = routes;
    this.#screen?.render();
  }

  get page(): string {
    return this.pages.navigationRef.names.at(-1) ?? "";
  }

  /** What the page in front asks for. */
  goOn(): unknown {
    this.phone.show("main");
    return this.offers[this.page]?.next();
  }

  /** Another app, and what is changed there. */
  elsewhere(change: SettingsChange): void {
    this.phone.home();
    this.phone.settings.change(change);
    this.phone.show("main");
  }

  async answerMicrophone(answer: string): Promise<void> {
    const { phone } = this;
    const request = this.main.permissionInfoActions.requestMicrophonePermission();
    await new Promise((resolve) => setTimeout(resolve, 100));
    phone.prompts.answer(answer);
    await request;
  }

  async speak(sessionMode = VoiceSessionModeEnum.TRANSCRIPT): Promise<void> {
    const { RECORDING, PROCESSING, SUCCESS, ERROR } = VoiceRecorderStatusEnum;
    const { online, keyboardEnabled, keyboardActive, permissions } = this.phone.settings.now;
    if (!keyboardEnabled || !keyboardActive) return;
    const isHeard = online && permissions.microphone === "granted";
    const { useDictation } = this.keyboard;
    const audioId = randomUUID();
    for (const status of [RECORDING, PROCESSING, isHeard ? SUCCESS : ERROR]) {
      const refinedText = status === SUCCESS ? "Hi Nora" : "";
      useDictation.setState({ timestamp: Date.now(), audioId, status, sessionMode, refinedText });
      await new Promise((resolve) => setTimeout(resolve, 100));
    }
  }
}

const keys = new WeakMap<object, number>();
let keyCount = 0;

/** A page lives as long as it lies in the stack. */
function keyOf(page: object): number {
  if (!keys.has(page)) keys.set(page, keyCount++);
  return keys.get(page) ?? 0;
}

interface Props {
  newcomer: NewUser;
}

const SCREENS: Record<string, ((props: Props) => ReactNode) | undefined> = {
  Init,
  UpgradeIntro,
  PermissionAccess,
  Onboarding,
  Survey,
};

function Init({ newcomer }: Props) {
  newcomer.main.useFirstRoute();
  return null;
}

function UpgradeIntro({ newcomer }: Props) {
  newcomer.offers.UpgradeIntro = { next: () => newcomer.main.explore() };
  return null;
}

function PermissionAccess({ newcomer }: Props) {
  const { main, offers, phone } = newcomer;
  const missing = main.useMissingPermission();
  const steps = {
    private: () => main.appSettingsActions.updateAppSettings({ hasAllowPrivate: true }),
    async microphone() {
      await newcomer.answerMicrophone("While using the app");
      if (phone.settings.now.permissions.microphone === "granted") return;
      newcomer.elsewhere({ permissions: { microphone: "granted" } });
    },
    keyboard: () => newcomer.elsewhere({ keyboardEnabled: true }),
    fullAccess: () => {},
  };
  offers.PermissionAccess = missing && { next: steps[missing] };
  return null;
}

function Onboarding({ newcomer }: Props) {
  const exercises = newcomer.main.useExercises(() => {});
  if (!exercises.isKeyboardReady) {
    return createElement(SwitchKeyboard, { newcomer, onFinish: exercises.takeKeyboard });
  }
  const step = newcomer.main.currentStepOf(exercises.progress);
  const Screen = step === STEP.DICTATE ? Dictation : Exercise;
  return createElement(Screen, { newcomer, key: step, ...exercises });
}

/** The letter stands on the screen, and tells how people get on with it. */
function Dictation({ newcomer, ...exercises }: Props & Exercises) {
  const { sendContinueClicked, onSampleTextViewLayout } = newcomer.main.useOnboardingAnalysis({
    stepId: OnboardingStepViewedId.DictateSample,
    voiceSessionMode: VoiceSessionModeEnum.TRANSCRIPT,
    sampleTextViewRef: { current: LETTER },
  });
  useEffect(() => {
    // Places are told a little later.
    const timer = setTimeout(onSampleTextViewLayout, 20);
    return () => clearTimeout(timer);
  });
  const goOn = () => {
    sendContinueClicked();
    exercises.goOn();
  };
  return createElement(Exercise, { newcomer, ...exercises, goOn });
}

const LETTER = {
  measureInWindow: (tell: (...place: number[]) => void) => tell(24, 100, 312, 96),
} as unknown as View;

function SwitchKeyboard({ newcomer, onFinish }: Props & { onFinish(): void }) {
  const { main, offers, phone } = newcomer;
  main.useKeyboardChosen(onFinish);
  offers.Onboarding = { next: () => phone.settings.change({ keyboardActive: true }) };
  return null;
}

function Exercise({ newcomer, ...exercises }: Props & Exercises) {
  const { main, offers } = newcomer;
  const { progress, goBack, goOn, succeed, finish } = exercises;
  const step = main.currentStepOf(progress);
  const mode = SPOKEN[step];
  const voice = main.useOnboardingVoice(mode ?? VoiceSessionModeEnum.TRANSCRIPT);
  const { isSuccess, onReset } = main.useSpokenSample(voice, { onSuccess: succeed });
  const targets = main.useUserInfoState((user) => user.translation_settings?.target_languages);
  const isKnown = step >= STEP.START_DICTATE && step < STEP.FINISH;
  offers.Onboarding = {
    next() {
      if (!isKnown) return finish();
      if (mode && !isSuccess && !main.hasCompleted(progress, step)) return newcomer.speak(mode);
      if (step !== STEP.SET_TRANSLATE_LANGUAGE || targets?.[0]) return goOn();
      return main.userInfoActions.updateTranslationLanguage("de");
    },
    back: mode && (isSuccess ? onReset : goBack),
  };
  return null;
}

function Survey({ newcomer }: Props) {
  newcomer.offers.Survey = { next: () => newcomer.main.finishSurvey(ANSWERS) };
  return null;
}
