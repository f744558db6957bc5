// @vitest-environment jsdom
import fc from "fast-check";
import { afterEach, expect, onTestFinished, vi } from "vitest";
import { FAKE_APP_TIMERS } from "../../../../phone/testing/fakeTime";
import { fuzz } from "../../../../phone/testing/fuzz";
import { startTalvoranServer } from "../../../../server/startTalvoranServer";
import type { FakeNavigationRef } from "../shell/testing/FakeNavigationRef";
import { NewUser } from "./testing/NewUser";

const mocks = vi.hoisted(() => ({ navigationRef: {} as FakeNavigationRef }));
vi.mock("../shell/navigation/navigationRef", () => mocks);
vi.mock("../screens/keepActive/showKeepActiveModeSheet", () => ({}));
vi.mock("../../../ui/overlays/GlobalActionSheet", () => ({ GlobalActionSheet: {} }));

afterEach(() => void vi.useRealTimers());

type UserAction = (newUser: NewUser) => unknown;

const USER_ACTIONS: Record<string, UserAction> = {
  continue: (newUser) => newUser.continueOnboarding(),
  continueTwice: (newUser) =>
    Promise.all([newUser.continueOnboarding(), newUser.continueOnboarding()]),
  goBack: ({ pageActions, currentPage }) => pageActions[currentPage]?.pressBackButton?.(),
  goBackAndContinue: ({ pageActions, currentPage }) =>
    Promise.all([
      pageActions[currentPage]?.pressBackButton?.(),
      pageActions[currentPage]?.pressMainButton(),
    ]),
  dictate: (newUser) => newUser.dictateExercise(),
  leaveApp: ({ phone }) => phone.goHome(),
  returnToApp: ({ phone }) => phone.showApp("main"),
  chooseOtherKeyboard: ({ phone }) => phone.settings.update({ keyboardActive: false }),
  disableKeyboard: (newUser) => newUser.changeSystemSettings({ keyboardEnabled: false }),
  denyMicrophone: (newUser) => newUser.answerMicrophonePrompt("Don't allow"),
  revokeMicrophone: (newUser) =>
    newUser.changeSystemSettings({ permissions: { microphone: "denied" } }),
  goOffline: ({ phone }) => phone.settings.update({ online: false }),
  goOnline: ({ phone }) => phone.settings.update({ online: true }),
  failStorage: ({ phone }) => phone.failCallsFor(1000, "StorageModule"),
  restartApp: (newUser) => newUser.launchMainApp(),
};

const userActionArbitrary = fc.record({
  name: fc.oneof(
    { weight: 2, arbitrary: fc.constant("continue") },
    { weight: 1, arbitrary: fc.constantFrom(...Object.keys(USER_ACTIONS)) },
  ),
  /** Delay before the next action. */
  delayMs: fc.constantFrom(0, 20, 300, 1500),
});

const userActionsArbitrary = fc.array(userActionArbitrary, { maxLength: 40, size: "max" });

const stepArbitrary = fc.option(fc.nat(12), { nil: undefined });

/**
 * Settings that are stored before the first launch. Most runs start without any, and the others
 * with random onboarding progress.
 */
const settingsArbitrary = fc.oneof(
  { weight: 3, arbitrary: fc.constant({}) },
  {
    weight: 1,
    arbitrary: fc.record({
      currentOnboardingStep: stepArbitrary,
      completedOnboardingStep: stepArbitrary,
      hasFinishOnboarding: fc.boolean(),
      hasActiveKeyboard: fc.boolean(),
      hasAllowPrivate: fc.boolean(),
    }),
  },
);

fuzz(
  "the user can always finish the onboarding and reach the main page",
  { fullRuns: 1000, quickRuns: 15 },
  async () => {
    const server = await startTalvoranServer({ clock: () => Date.now() });
    onTestFinished(() => server.close());
    return fc.asyncProperty(settingsArbitrary, userActionsArbitrary, async (settings, actions) => {
      const newUser = new NewUser(mocks);
      await newUser.start(server, settings);
      vi.useFakeTimers(FAKE_APP_TIMERS);
      try {
        await newUser.advanceTime(1500);
        for (const { name, delayMs } of actions) {
          const actionPromise = Promise.resolve(USER_ACTIONS[name]?.(newUser)).catch(() => {});
          if (name === "restartApp") await actionPromise;
          await newUser.advanceTime(delayMs);
        }
        newUser.phone.settings.update({ online: true });
        // Wait until the storage works again after `failStorage`.
        await newUser.advanceTime(1000);
        for (let attempts = 0; newUser.currentPage !== "Main" && attempts < 40; attempts++) {
          newUser.continueOnboarding();
          await newUser.advanceTime(1500);
        }
        expect(newUser.currentPage).toBe("Main");
        expect(newUser.progressRegressions).toEqual([]);
      } finally {
        newUser.killMainApp();
        vi.useRealTimers();
      }
    });
  },
);
