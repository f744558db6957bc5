// @vitest-environment jsdom
import { afterEach, expect, it, onTestFinished, vi } from "vitest";
import { startTalvoranServer } from "../../../../../server/startTalvoranServer";
import { ONBOARDING_STEP_MAP } from "../../../../keyboard-engine/onboardingSteps";
import type { Pages } from "../../shell/testing/Pages";
import { NewUser } from "../testing/NewUser";

const pages = vi.hoisted(() => ({ navigationRef: {} as Pages }));
vi.mock("../../shell/navigation/navigationRef", () => pages);
vi.mock("../../screens/keepActive/showKeepActiveModeSheet", () => ({}));
vi.mock("../../../../ui/overlays/GlobalActionSheet", () => ({ GlobalActionSheet: {} }));

afterEach(() => void vi.useRealTimers());

const HOUR = 60 * 60 * 1000;
const { DICTATE } = ONBOARDING_STEP_MAP;

it("tells each thing once per showing and in order, also after an hour without network", async () => {
  const server = await startTalvoranServer({ clock: () => Date.now() });
  onTestFinished(() => server.close());
  const newcomer = new NewUser(pages);
  onTestFinished(() => newcomer.close());
  newcomer.phone.settings.change({
    online: false,
    keyboardEnabled: true,
    keyboardActive: true,
    permissions: { microphone: "granted" },
  });
  await newcomer.start(server, { hasAllowPrivate: true, hasActiveKeyboard: true });
  vi.useFakeTimers({
    toFake: ["Date", "performance", "setTimeout", "clearTimeout", "setInterval", "clearInterval"],
  });
  const goOn = async () => {
    newcomer.goOn();
    await newcomer.live(2000);
  };
  await newcomer.live(2000);
  await goOn();
  // Nobody hears it, however often it is said.
  await goOn();
  await goOn();
  await newcomer.live(HOUR, 60_000);
  newcomer.phone.settings.change({ online: true });
  await goOn();
  await goOn();
  // Once more from the first exercise, and away in the middle of it.
  await newcomer.main.appSettingsActions.updateAppSettings({ currentOnboardingStep: DICTATE });
  await newcomer.live(2000);
  newcomer.phone.home();
  await newcomer.live(1000);

  const reports = server.control
    .log()
    .filter(({ path }) => path === "/app/metrics_mp")
    .map(({ body }) => (body as { info: { data?: Record<string, string> } }).info.data ?? {})
    .flatMap(({ step_id, action = step_id }) => action ?? []);
  expect(reports).toEqual([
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
