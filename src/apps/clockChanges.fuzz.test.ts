// @vitest-environment jsdom
import fc from "fast-check";
import { afterEach, expect, vi } from "vitest";
import { FakeTextField } from "../../phone/testing/FakeTextField";
import { FAKE_APP_TIMERS } from "../../phone/testing/fakeTime";
import { fuzz } from "../../phone/testing/fuzz";
import { createToneSpeech, WORD_DURATION_MS } from "../../phone/testing/toneWords";
import type { TalvoranServer } from "../../server/startTalvoranServer";
import { TALVORAN_APP_ID, TIME_UNITS } from "../foundation/configConstants";
import {
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "../foundation/native/stored/voiceEnums";
import {
  openVoiceKeyboard,
  startToneServer,
  type VoiceKeyboard,
  waitForDecoder,
} from "./keyboard/voice/testing/openVoiceKeyboard";
import { NewUser } from "./main/onboarding/testing/NewUser";
import type { FakeNavigationRef } from "./main/shell/testing/FakeNavigationRef";

const mocks = vi.hoisted(() => ({ navigationRef: {} as FakeNavigationRef }));
vi.mock("./main/shell/navigation/navigationRef", () => mocks);
vi.mock("./main/screens/keepActive/showKeepActiveModeSheet", () => ({}));
vi.mock("../ui/overlays/GlobalActionSheet", () => ({ GlobalActionSheet: {} }));

afterEach(() => void vi.useRealTimers());

const { PROCESSING, ERROR } = VoiceRecorderStatusEnum;
const { SECOND, HOUR, DAY } = TIME_UNITS;
const MAX_TASK_DURATION_MS = 2 * TIME_UNITS.MINUTE;

const realSetTimeout = setTimeout;

/** Simulated user who completes the onboarding, dictates and changes settings on one device. */
class PhoneUser extends NewUser {
  readonly notesField = new FakeTextField();
  voice!: VoiceKeyboard;

  /**
   * Advances the fake timers until the promise settles. Fails after two minutes on the fake clock.
   */
  async runTimersUntil(promise: Promise<unknown>): Promise<void> {
    let isDone = false;
    const markDone = () => {
      isDone = true;
    };
    promise.then(markDone, markDone);
    for (const deadline = performance.now() + MAX_TASK_DURATION_MS; !isDone; ) {
      expect(performance.now(), "duration of a task").toBeLessThan(deadline);
      await this.advanceTime(50, 50);
      await waitForDecoder();
      // Sockets don't run on fake timers, so give them some real time.
      await new Promise((resolve) => realSetTimeout(resolve, 2));
    }
    await promise;
  }

  /** Dictates into a text field of the main app, as in the onboarding exercises. */
  override dictateExercise(mode = VoiceSessionModeEnum.TRANSCRIPT): Promise<void> {
    return this.dictate(new FakeTextField(TALVORAN_APP_ID), 3, mode);
  }

  async dictate(
    field: FakeTextField,
    wordCount: number,
    mode?: VoiceSessionModeEnum,
  ): Promise<void> {
    const { voice, phone } = this;
    const wait = (durationMs: number) => new Promise((resolve) => setTimeout(resolve, durationMs));
    phone.focusField(field);
    await wait(500);
    voice.tapVoiceButton(mode);
    while (!phone.isRecording) await wait(50);
    phone.microphone.playSimulatedInput(createToneSpeech(wordCount)).catch(() => {});
    await wait(wordCount * WORD_DURATION_MS + 500);
    voice.tapVoiceButton();
    const waitForText = async () => {
      do await wait(100);
      while (voice.getRecorderState().status === PROCESSING);
    };
    await waitForText();
    // The server rejects the first request after a clock change. If that was this dictation, a
    // retry succeeds, because the app has taken the correct time from the response.
    if (voice.getRecorderState().status === ERROR) {
      voice.retryDictation();
      await waitForText();
    }
    // Simulate a user who reads the text before leaving the field.
    await wait(500);
    phone.blurField();
  }
}

const TARGET_LANGUAGES = ["de", "fr", "ja"];
const INTERFACE_LOCALES = ["de", "fr", "es"];
const OUTPUT_VARIANTS = ["en-GB", "zh-TW", "pt-BR"];

/**
 * The user's possible actions. `number` selects a variant of the action, such as the language to
 * choose.
 */
const USER_ACTIONS: Record<string, (user: PhoneUser, number: number) => unknown> = {
  continueOnboarding: (user) => user.continueOnboarding(),
  dictate(user, number) {
    user.phone.showApp("notes");
    return user.dictate(user.notesField, number + 1);
  },
  chooseTarget: ({ main }, number) =>
    main.userInfoActions.updateTranslationLanguage(TARGET_LANGUAGES[number] ?? ""),
  chooseLanguage: ({ main }, number) =>
    main.userInfoActions.updateInterfaceLocale(INTERFACE_LOCALES[number] ?? ""),
  chooseVariant({ main }, number) {
    const code = OUTPUT_VARIANTS[number] ?? "";
    return main.userSettingsActions.chooseVariant(code.slice(0, 2), code);
  },
  keepHistory: ({ main }, number) =>
    main.appSettingsActions.updateAppSettings({ historyDurationSeconds: (number + 1) * 7 * DAY }),
  async addWord({ main }, number) {
    const add = () => main.userDictionaryActions.addWord({ term: `word ${number}` });
    // Try up to three times: one attempt can fail because of an earlier clock change, and another
    // one because the clock changes during this action.
    for (let attempts = 0; attempts < 3 && !(await add()).success; attempts++);
  },
  leaveAndReturn({ phone }) {
    phone.goHome();
    phone.showApp("main");
  },
  restart: (user) => user.launchMainApp(),
};

const CLOCK_CHANGES_MS = [5 * SECOND, 90 * SECOND, HOUR, 5 * HOUR, 365 * DAY];

const userActionArbitrary = fc.record({
  name: fc.oneof(
    { weight: 5, arbitrary: fc.constant("continueOnboarding") },
    { weight: 2, arbitrary: fc.constant("dictate") },
    { weight: 5, arbitrary: fc.constantFrom(...Object.keys(USER_ACTIONS)) },
  ),
  number: fc.nat(2),
  /** Changes the device's clock by `offsetMs` during the action or shortly afterwards. */
  clockChange: fc.option(
    fc.record({
      delayMs: fc.nat(4000),
      offsetMs: fc.constantFrom(
        ...CLOCK_CHANGES_MS,
        ...CLOCK_CHANGES_MS.map((offsetMs) => -offsetMs),
      ),
    }),
  ),
});
type UserAction = ReturnType<typeof userActionArbitrary.generate>["value"];

/**
 * Performs the actions. Returns the state stored before and after a restart of the main app, and
 * the number of recordings that were uploaded later because the live transcription failed.
 */
async function simulateDay(actions: UserAction[], shouldChangeClock: boolean) {
  vi.useRealTimers();
  let getRealTime = Date.now;
  const server = await startToneServer({ clock: () => getRealTime() });
  const user = new PhoneUser(mocks);
  const { phone } = user;
  phone.settings.update({
    keyboardEnabled: true,
    keyboardActive: true,
    permissions: { microphone: "granted" },
  });
  await user.start(server, { hasAllowPrivate: true, hasActiveKeyboard: true });
  vi.useFakeTimers(FAKE_APP_TIMERS);
  const startTime = Date.now() - performance.now();
  getRealTime = () => startTime + performance.now();
  try {
    user.voice = await openVoiceKeyboard(server, phone, async () => {});
    const uploadedIds = new Set<string | null | undefined>();
    user.voice.voiceRetryService.addListener("onRetryHistoryChange", ({ audio_id }) =>
      uploadedIds.add(audio_id),
    );
    await user.advanceTime(2000);
    for (const { name, number, clockChange } of actions) {
      if (clockChange && shouldChangeClock)
        setTimeout(() => vi.setSystemTime(Date.now() + clockChange.offsetMs), clockChange.delayMs);
      await user.runTimersUntil(Promise.resolve(USER_ACTIONS[name]?.(user, number)));
      await user.advanceTime(5000);
    }
    const stateBeforeRestart = await readState(user, server);
    vi.setSystemTime(getRealTime());
    await user.launchMainApp();
    return {
      finalStates: [stateBeforeRestart, await readState(user, server)],
      uploadCount: uploadedIds.size,
    };
  } finally {
    user.voice?.killKeyboard();
    user.killMainApp();
    vi.useRealTimers();
    await server.close();
  }
}

/** Returns the data that the apps and the server have stored, without timestamps. */
async function readState(user: PhoneUser, { accounts }: TalvoranServer) {
  // Bring the main app to the foreground twice. The first time, a request corrects the app's clock
  // offset. The second time, the app retries everything that has failed.
  for (const _ of [1, 2]) {
    await user.advanceTime(5000);
    USER_ACTIONS.leaveAndReturn?.(user, 0);
  }
  await user.advanceTime(5000);
  const { main, voice } = user;
  const { data: rows } = await voice.voiceHistoryService.getPaginationHistories({
    page: 1,
    pageSize: 100,
  });
  const userInfo = main.useUserInfoState.getState();
  const id = userInfo.auth?.user_id ?? "";
  const { locale, translation_settings } = await accounts.getUserRecord(id);
  return {
    page: user.currentPage,
    settings: main.useAppSettingsState.getState(),
    notes: user.notesField.text,
    history: rows.map(({ status, refined_text }) => `${status}: ${refined_text}`).sort(),
    localSettings: [
      userInfo.locale,
      userInfo.translation_settings,
      main.useUserSettingsState.getState(),
    ],
    serverSettings: [locale, translation_settings, accounts.getOutputLanguages(id)],
    words: accounts.getDictionary(id).map(({ term }) => term),
  };
}

fuzz(
  "doesn't lose texts, settings or history when the device's clock changes",
  { fullRuns: 40, quickRuns: 2 },
  () => {
    return fc.asyncProperty(
      fc.array(userActionArbitrary, { minLength: 1, maxLength: 20, size: "max" }),
      async (actions) => {
        const withClockChanges = await simulateDay(actions, true);
        const withoutClockChanges = await simulateDay(actions, false);
        expect(withClockChanges.finalStates).toEqual(withoutClockChanges.finalStates);
        expect(withoutClockChanges.uploadCount).toBe(0);
        // Setting the clock forward makes the voice connection look idle for too long, so the next
        // dictation reconnects. The server rejects the first attempt because its timestamp is
        // wrong, so the recording is uploaded instead.
        const forwardChangeCount = actions.filter(
          ({ clockChange }) => clockChange && clockChange.offsetMs > 0,
        ).length;
        expect(withClockChanges.uploadCount).toBeLessThanOrEqual(forwardChangeCount);
      },
    );
  },
);
