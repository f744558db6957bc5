import fc from "fast-check";
import { fuzz } from "../../phone/testing/fuzz";
import { ONBOARDING_STEP_MAP } from "../../src/keyboard-engine/onboardingSteps";
import { type PhoneInBrowser, startPhone } from "../PhoneInBrowser";
import { step } from "./steps";
import { RandomUser } from "./Visitor";

/** Of one walk; each begins on another phone. */
const STEPS = 50;

const screen = fc.constantFrom({ width: 400, height: 880 }, { width: 320, height: 640 });

/** Has come to the exercise in translation, and chosen no language for it yet. */
const LEARNER = {
  hasFinishOnboarding: false,
  hasActiveKeyboard: true,
  completedOnboardingStep: ONBOARDING_STEP_MAP.START_TRANSLATE,
  currentOnboardingStep: ONBOARDING_STEP_MAP.SET_TRANSLATE_LANGUAGE,
};

async function forgetTarget({ page, server }: PhoneInBrowser): Promise<void> {
  const { user_id } = server.signIn({ email: "demo@talvoran.example" });
  const nothing = { translation_settings: { target_languages: [] } };
  server.accounts.changeUserRecord(user_id, nothing);
  await page.evaluate(async (nothing) => {
    const user = (await window.phone.storage.get("userInfo")) as object;
    await window.phone.storage.set("userInfo", { ...user, ...nothing });
  }, nothing);
}

fuzz("a visitor finds every page whole, true and open at both ends", { all: 80, share: 2 }, () =>
  fc.asyncProperty(
    screen,
    fc.nat(4).map((kind) => kind === 0),
    fc.array(step, { maxLength: STEPS, size: "max" }),
    async (screen, isLearning, steps) => {
      const kind = isLearning ? { appSettings: LEARNER } : {};
      const phone = await startPhone({ computerMicrophone: false, screen }, kind);
      try {
        if (isLearning) await forgetTarget(phone);
        // The apps read the screen's size when they start.
        await phone.page.reload();
        await phone.page.evaluate(() => window.phone.ready);
        // No link leads past the exercises.
        const ways = isLearning ? steps.filter(({ does }) => does !== "follow") : steps;
        await RandomUser.walk(phone, ways);
      } finally {
        await phone.close();
      }
    },
  ),
);
