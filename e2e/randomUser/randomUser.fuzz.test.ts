import fc from "fast-check";
import { fuzz } from "../../phone/testing/fuzz";
import { ONBOARDING_STEP_MAP } from "../../src/keyboard-engine/onboardingSteps";
import { launchPhone, type PhoneInBrowser } from "../PhoneInBrowser";
import { RandomUser } from "./RandomUser";
import { userActionArbitrary } from "./userActionArbitrary";

/** Maximum number of actions in one run. Each run starts with a new simulated phone. */
const MAX_ACTION_COUNT = 50;

const screenArbitrary = fc.constantFrom({ width: 400, height: 880 }, { width: 320, height: 640 });

/**
 * Settings of a new user who has reached the translation exercise, but hasn't chosen a target
 * language yet.
 */
const TRANSLATION_EXERCISE_SETTINGS = {
  hasFinishOnboarding: false,
  hasActiveKeyboard: true,
  completedOnboardingStep: ONBOARDING_STEP_MAP.START_TRANSLATE,
  currentOnboardingStep: ONBOARDING_STEP_MAP.SET_TRANSLATE_LANGUAGE,
};

async function clearTargetLanguages({ page, server }: PhoneInBrowser): Promise<void> {
  const { user_id } = server.signIn({ email: "demo@talvoran.example" });
  const noTargetLanguages = { translation_settings: { target_languages: [] } };
  server.accounts.updateUserRecord(user_id, noTargetLanguages);
  await page.evaluate(async (noTargetLanguages) => {
    const user = (await window.phone.storage.get("userInfo")) as object;
    await window.phone.storage.set("userInfo", { ...user, ...noTargetLanguages });
  }, noTargetLanguages);
}

fuzz(
  "random actions in the main app never lead to a broken screen, wrong data or a dead end",
  { fullRuns: 80, quickRuns: 2 },
  () =>
    fc.asyncProperty(
      screenArbitrary,
      fc.nat(4).map((number) => number === 0),
      fc.array(userActionArbitrary, { maxLength: MAX_ACTION_COUNT, size: "max" }),
      async (screen, isInExercise, actions) => {
        const options = isInExercise ? { appSettings: TRANSLATION_EXERCISE_SETTINGS } : {};
        const phone = await launchPhone({ computerMicrophone: false, screen }, options);
        try {
          if (isInExercise) await clearTargetLanguages(phone);
          // Reload the apps, because they read the screen size only at startup.
          await phone.page.reload();
          await phone.page.evaluate(() => window.phone.ready);
          // Exclude deep links, because most of them don't open a screen during the onboarding
          // exercises.
          const possibleActions = isInExercise
            ? actions.filter(({ type }) => type !== "follow link")
            : actions;
          await RandomUser.performActions(phone, possibleActions);
        } finally {
          await phone.close();
        }
      },
    ),
);
