// @vitest-environment jsdom
import { createElement } from "react";
import { flushSync } from "react-dom";
import { beforeEach, expect, it, vi } from "vitest";
import { finish, pass } from "../../../phone/testing/fakeTime";
import { mountHook } from "../../../phone/testing/mountHook";
import { TestPhone } from "../../../phone/testing/phone";

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
  // Animated values say that they run without the phone's help here.
  vi.spyOn(console, "warn").mockImplementation(() => {});
  return () => vi.useRealTimers();
});

async function start(text = "") {
  const phone = new TestPhone();
  const keyboard = await phone.run("keyboard", async () => ({
    ...(await import("../../foundation/darwinEventBusService")),
    ...(await import("../../foundation/state/appOnboardingState")),
    ...(await import("../../foundation/native/stored/voiceEnums")),
    ...(await import("../../services/voice/voiceRecorderStore")),
    ...(await import("../host/keyboardContext")),
    ...(await import("../host/keyboardInputService")),
    ...(await import("../onboardingSteps")),
    ...(await import("../recording/speechModeState")),
    ...(await import("./trackedTranscriptActions")),
    ...(await import("./trackedTranscriptState")),
    ...(await import("./transcriptProcessState")),
    ...(await import("./useInitTrackedTranscript")),
  }));
  phone.focusText(text);
  const { SUCCESS } = keyboard.VoiceRecorderStatusEnum;
  return {
    ...keyboard,
    phone,
    succeed: (refinedText: string, fields = {}) =>
      keyboard.useVoiceRecorderState.setState(
        { timestamp: Date.now(), status: SUCCESS, refinedText, audioId: refinedText, ...fields },
        true,
      ),
  };
}

it.each([
  ["of this very millisecond", 0, "hello", "hello"],
  ["of just now", 499, "hello", "hello"],
  ["for a field that was left", 500, "hello", ""],
  ["from a clock that was set back", -10, "hello", ""],
  ["that is empty", 1, "", ""],
])("writes a result %s", async (_, age, refinedText, expected) => {
  const { phone, succeed, useInitTrackedTranscript } = await start();
  succeed(refinedText, { timestamp: Date.now() - age });
  mountHook(useInitTrackedTranscript);
  await pass(5);
  expect(phone.text.text).toBe(expected);
});

it("writes a result once, however often it is announced and the keyboard shown", async () => {
  const { phone, succeed, useInitTrackedTranscript } = await start();
  const first = mountHook(useInitTrackedTranscript);
  succeed("one ");
  await pass(150);
  succeed("one ", { sessionMode: "voice_transcript" });
  await pass(150);
  first.unmount();
  mountHook(useInitTrackedTranscript);
  await pass(150);
  expect(phone.text.text).toBe("one ");
  succeed("two");
  await pass(5);
  expect(phone.text.text).toBe("one two");
});

it.each([
  [49, undefined],
  [50, "processing"],
])("shows a rewrite of %i characters as %s until it is written", async (length, status) => {
  const keyboard = await start("x".repeat(length));
  const { phone, succeed, useTranscriptProcessState: process } = keyboard;
  mountHook(keyboard.useInitTrackedTranscript);
  phone.hostWrites(phone.text.text, 0, length);
  const { trackedTranscriptActions, keyboardInputService } = keyboard;
  const context = await finish(keyboardInputService.getInputContext());
  await finish(trackedTranscriptActions.updatePendingSnapshot(context));
  succeed("short", { sessionMode: keyboard.VoiceSessionModeEnum.COMMAND });
  await pass(2);
  expect(process.getState().recorderStatus).toBe(status);
  await pass(1000);
  expect(phone.text.text).toBe("short");
  expect(process.getState()).toEqual({});
});

it("gives a rewrite up whose text was changed", async () => {
  const keyboard = await start("one two");
  const { REWRITE, DICTATION } = keyboard.TranscriptionModeEnum;
  const { useTrackedTranscriptState: history, useVoiceRecorderState: voice } = keyboard;
  mountHook(keyboard.useInitTrackedTranscript);
  const context = await finish(keyboard.keyboardInputService.getInputContext());
  for (const mode of [DICTATION, REWRITE]) {
    await finish(keyboard.trackedTranscriptActions.updatePendingSnapshot(context));
    keyboard.useSpeechModeState.setState({ transcriptionMode: mode });
    voice.setState({ status: keyboard.VoiceRecorderStatusEnum.RECORDING });
    const { keyboardInputService: input } = keyboard;
    await finish(input.edit("typing", () => input.insertText("x")));
    await pass(1);
    expect(history.getState()).toEqual({ contextStack: [], currentIndex: -1 });
    expect(voice.getState().status).toBe(mode === REWRITE ? "idle" : "recording");
  }
});

it("takes the onboarding's sample for the last dictation", async () => {
  const keyboard = await start();
  const { EDIT_DICTATION, EDIT_SELECTED } = keyboard.ONBOARDING_STEP_MAP;
  const sample = keyboard.ONBOARDING_INPUT_VALUE_MAP.EDIT_DICTATION;
  const tracked = () =>
    keyboard.useTrackedTranscriptState.getState().contextStack.map((each) => each.insertedText);
  const atStep = (currentOnboardingStep: number) =>
    keyboard.useAppOnboardingState.setState({ currentOnboardingStep });
  const over = (isSelfApp: boolean) =>
    mountHook(keyboard.useInitTrackedTranscript, (component) =>
      createElement(
        keyboard.KeyboardContext.Provider,
        { value: { isReady: true, isSelfApp, keyboardId: "", hostAppBundleId: "" } },
        component,
      ),
    );
  flushSync(() => atStep(EDIT_DICTATION));
  over(false).unmount();
  expect(tracked()).toEqual([]);

  over(true);
  expect(tracked()).toEqual([sample]);
  flushSync(() => atStep(EDIT_SELECTED));
  expect(tracked()).toEqual([]);
  await finish(keyboard.darwinEventBusService.emit("onResetRewriteOnboardingInput"));
  await pass(10);
  expect(tracked()).toEqual([sample]);
});
