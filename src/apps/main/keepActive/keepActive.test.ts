// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { advanceTime, runTimersUntil } from "../../../../phone/testing/fakeTime";
import { onIOS } from "../../../../phone/testing/onIOS";
import { TestPhone } from "../../../../phone/testing/phone";
import { renderHook } from "../../../../phone/testing/renderHook";

const MINUTE = 60_000;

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

async function openApp(system: typeof load) {
  const phone = new TestPhone({ computerMicrophone: false });
  const app = await phone.run("main", system);
  renderHook(() => {
    app.useInitMicrophoneRecorder();
    app.useInitAutoCloseAudio();
    app.useInitKeepActive();
  });
  await advanceTime(100);
  const isOpen = () => app.microphoneRecorderService.state.status !== "idle";
  return { ...app, isOpen };
}

it("closes the microphone a second after a recording", async () => {
  const { microphoneRecorderService, isOpen } = await openApp(load);
  await runTimersUntil(microphoneRecorderService.startRecording());
  await advanceTime(5000);
  await runTimersUntil(microphoneRecorderService.stopRecording());
  await advanceTime(900);
  expect(isOpen()).toBe(true);
  await advanceTime(200);
  expect(isOpen()).toBe(false);
});

it.each([
  ["for ever", -1, 10 * MINUTE, true],
  ["five minutes", 5 * MINUTE, 5 * MINUTE + 900, true],
  ["five minutes", 5 * MINUTE, 5 * MINUTE + 1100, false],
  ["until the next dictation", 0, 10 * MINUTE, true],
])("on iOS keeps it open %s (%d): after %d ms %s", async (_, delay, time, stays) => {
  const { keepActiveActions, isOpen } = await openApp(onIOS(load));
  await runTimersUntil(keepActiveActions.changeAudioCloseDelay(delay));
  await runTimersUntil(keepActiveActions.enableKeepActive());
  expect(isOpen()).toBe(true);
  await advanceTime(time);
  expect(isOpen()).toBe(stays);
});

it("on iOS closes it within a minute once people have closed the live activity", async () => {
  const { keepActiveActions, dynamicIslandService, isOpen } = await openApp(onIOS(load));
  const answers = (["isSupported", "isEnabled", "isActive"] as const).map((question) =>
    vi.spyOn(dynamicIslandService, question).mockResolvedValue(true),
  );
  await runTimersUntil(keepActiveActions.enableKeepActive());
  await advanceTime(5 * MINUTE);
  expect(isOpen()).toBe(true);
  answers.at(-1)?.mockResolvedValue(false);
  await advanceTime(MINUTE + 100);
  expect(isOpen()).toBe(false);
});

it("on iOS changes from the microphone to the window and back", async () => {
  const app = await openApp(onIOS(load));
  const { keepActiveActions, usePIPControlState, pipControlService } = app;
  pipControlService.addListener("onStateChange", (state) => usePIPControlState.setState(state));
  const isKept = renderHook(app.useKeepActiveState);
  await runTimersUntil(keepActiveActions.enableKeepActive());
  expect(isKept.current).toBe(true);

  const changes = ["pictureInPicture", "pictureInPicture", "dynamicIsland"] as const;
  const [first, , last] = changes.map((mode) => keepActiveActions.changeKeepActiveMode(mode));
  await runTimersUntil(Promise.resolve(first));
  expect(app.isOpen()).toBe(false);
  await runTimersUntil(pipControlService.enterPictureInPicture());
  await advanceTime(50);
  await runTimersUntil(Promise.resolve(last));
  expect([app.isOpen(), pipControlService.state.status]).toEqual([true, "idle"]);
  await runTimersUntil(keepActiveActions.disableKeepActive());
  expect([app.isOpen(), isKept.current]).toEqual([false, false]);
});
