// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { advanceTime, runTimersUntil } from "../../../../phone/testing/fakeTime";
import { renderHook } from "../../../../phone/testing/renderHook";
import { TestPhone } from "../../../../phone/testing/TestPhone";
import { withIOSPlatform } from "../../../../phone/testing/withIOSPlatform";

const MINUTE_MS = 60_000;

const load = async () => ({
  ...(await import("./autoCloseAudio")),
  ...(await import("./keepActive")),
  ...(await import("../../../services/audio/microphoneRecorderService")),
  ...(await import("../../../services/audio/dynamicIsland/dynamicIslandService")),
  ...(await import("../../../services/audio/pictureInPicture/pipControlService")),
  ...(await import("../../../services/audio/pictureInPicture/pipControlStore")),
  ...(await import("../../../services/audio/useInitMicrophoneRecorder")),
  ...(await import("../../../foundation/settings/appSettingsState")),
  ...(await import("../../../foundation/state/mainAppState")),
});

beforeEach(() => {
  vi.useFakeTimers({ now: Date.now() });
});
afterEach(() => {
  vi.useRealTimers();
});

async function openApp(loadModules: typeof load) {
  const phone = new TestPhone({ computerMicrophone: false });
  const app = await phone.loadInApp("main", loadModules);
  renderHook(() => {
    app.useInitMicrophoneRecorder();
    app.useInitAutoCloseAudio();
    app.useInitKeepActive();
  });
  await advanceTime(100);
  const isMicrophoneOpen = () => app.microphoneRecorderService.state.status !== "idle";
  return { ...app, isMicrophoneOpen };
}

it("releases the microphone one second after a recording ends", async () => {
  const { microphoneRecorderService, isMicrophoneOpen } = await openApp(load);
  await runTimersUntil(microphoneRecorderService.startRecording());
  await advanceTime(5000);
  await runTimersUntil(microphoneRecorderService.stopRecording());
  await advanceTime(900);
  expect(isMicrophoneOpen()).toBe(true);
  await advanceTime(200);
  expect(isMicrophoneOpen()).toBe(false);
});

it.each([
  ["never", -1, 10 * MINUTE_MS, true],
  ["after five minutes", 5 * MINUTE_MS, 5 * MINUTE_MS + 900, true],
  ["after five minutes", 5 * MINUTE_MS, 5 * MINUTE_MS + 1100, false],
  ["after the next dictation", 0, 10 * MINUTE_MS, true],
])(
  'on iOS with the setting "close the microphone %s" (%d ms), the microphone is open after %d ms: %s',
  async (_, closeDelayMs, elapsedMs, isStillOpen) => {
    const { keepActiveActions, isMicrophoneOpen } = await openApp(withIOSPlatform(load));
    await runTimersUntil(keepActiveActions.changeAudioCloseDelay(closeDelayMs));
    await runTimersUntil(keepActiveActions.enableKeepActive());
    expect(isMicrophoneOpen()).toBe(true);
    await advanceTime(elapsedMs);
    expect(isMicrophoneOpen()).toBe(isStillOpen);
  },
);

it("releases the microphone within a minute after the user dismisses the Live Activity (iOS)", async () => {
  const { keepActiveActions, dynamicIslandService, isMicrophoneOpen } = await openApp(
    withIOSPlatform(load),
  );
  const methodSpies = (["isSupported", "isEnabled", "isActive"] as const).map((method) =>
    vi.spyOn(dynamicIslandService, method).mockResolvedValue(true),
  );
  await runTimersUntil(keepActiveActions.enableKeepActive());
  await advanceTime(5 * MINUTE_MS);
  expect(isMicrophoneOpen()).toBe(true);
  methodSpies.at(-1)?.mockResolvedValue(false);
  await advanceTime(MINUTE_MS + 100);
  expect(isMicrophoneOpen()).toBe(false);
});

it("on iOS, the microphone is closed while the keep-active mode is picture-in-picture", async () => {
  const app = await openApp(withIOSPlatform(load));
  const { keepActiveActions, usePIPControlState, pipControlService } = app;
  pipControlService.addListener("onStateChange", (state) => usePIPControlState.setState(state));
  const isKeepActiveOn = renderHook(app.useKeepActiveState);
  await runTimersUntil(keepActiveActions.enableKeepActive());
  expect(isKeepActiveOn.current).toBe(true);

  const modes = ["pictureInPicture", "pictureInPicture", "dynamicIsland"] as const;
  const [firstChange, , lastChange] = modes.map((mode) =>
    keepActiveActions.changeKeepActiveMode(mode),
  );
  await runTimersUntil(Promise.resolve(firstChange));
  expect(app.isMicrophoneOpen()).toBe(false);
  await runTimersUntil(pipControlService.enterPictureInPicture());
  await advanceTime(50);
  await runTimersUntil(Promise.resolve(lastChange));
  expect([app.isMicrophoneOpen(), pipControlService.state.status]).toEqual([true, "idle"]);
  await runTimersUntil(keepActiveActions.disableKeepActive());
  expect([app.isMicrophoneOpen(), isKeepActiveOn.current]).toEqual([false, false]);
});
