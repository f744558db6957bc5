// @vitest-environment jsdom
import { afterEach, expect, it, onTestFinished, vi } from "vitest";
import { startTalvoranServer } from "../../../../../server/startTalvoranServer";
import { ONBOARDING_STEP_MAP } from "../../../../keyboard-engine/onboardingSteps";
import type { FakeNavigationRef } from "../../shell/testing/FakeNavigationRef";
import { NewUser } from "../testing/NewUser";

const mocks = vi.hoisted(() => ({ navigationRef: {} as FakeNavigationRef }));
vi.mock("../../shell/navigation/navigationRef", () => mocks);
vi.mock("../../screens/keepActive/showKeepActiveModeSheet", () => ({}));
vi.mock("../../../../ui/overlays/GlobalActionSheet", () => ({ GlobalActionSheet: {} }));

afterEach(() => void vi.useRealTimers());

const HOUR_MS = 60 * 60 * 1000;
const { DICTATE } = ONBOARDING_STEP_MAP;

it("sends onboarding analytics events in order and without duplicates, even after an hour offline", async () => {
  const server = await startTalvoranServer({ clock: () => Date.now() });
  onTestFinished(() => server.close());
  const newUser = new NewUser(mocks);
  onTestFinished(() => newUser.killMainApp());
  newUser.phone.settings.update({
    online: false,
    keyboardEnabled: true,
    keyboardActive: true,
    permissions: { microphone: "granted" },
  });
  await newUser.start(server, { hasAllowPrivate: true, hasActiveKeyboard: true });
  vi.useFakeTimers({
    toFake: ["Date", "performance", "setTimeout", "clearTimeout", "setInterval", "clearInterval"],
  });
  const continueOnboarding = async () => {
    newUser.continueOnboarding();
    await newUser.advanceTime(2000);
  };
  await newUser.advanceTime(2000);
  await continueOnboarding();
  // The user tries to dictate twice. Both dictations fail, because the device is offline, but each
  // action is reported only once.
  await continueOnboarding();
  await continueOnboarding();
  await newUser.advanceTime(HOUR_MS, 60_000);
  newUser.phone.settings.update({ online: true });
  await continueOnboarding();
  await continueOnboarding();
  // The user reopens the first exercise, and leaves the app without completing it.
  await newUser.main.appSettingsActions.updateAppSettings({ currentOnboardingStep: DICTATE });
  await newUser.advanceTime(2000);
  newUser.phone.goHome();
  await newUser.advanceTime(1000);

  const reportedIds = server.control
    .getLog()
    .filter(({ path }) => path === "/app/metrics_mp")
    .map(({ body }) => (body as { info: { data?: Record<string, string> } }).info.data ?? {})
    .flatMap(({ step_id, action = step_id }) => action ?? []);
  expect(reportedIds).toEqual([
    "08_dictate_intro",
    "09_dictate_sample",
    "01_sample_text_visible",
    "02_keyboard_shown",
    "03_recording_started",
    "05_transcription_started",
    "07_transcription_failed",
    "06_transcription_completed",
    "08_text_inserted",
    "09_continue_clicked",
    "13_translate_intro",
    "09_dictate_sample",
    "01_sample_text_visible",
    "02_keyboard_shown",
    "exit",
  ]);
});
