// @vitest-environment jsdom
import { createElement } from "react";
import { flushSync } from "react-dom";
import { beforeEach, expect, it, vi } from "vitest";
import { FakeTextField } from "../../../phone/testing/FakeTextField";
import { advanceTime, runTimersUntil } from "../../../phone/testing/fakeTime";
import { TestPhone } from "../../../phone/testing/phone";
import { renderHook } from "../../../phone/testing/renderHook";
import type { DictationChange } from "../../services/voice/dictation";

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
  return () => vi.useRealTimers();
});

async function start(text = "") {
  const phone = new TestPhone();
  const keyboard = await phone.run("keyboard", async () => ({
    ...(await import("../../foundation/darwinEventBusService")),
    ...(await import("../../foundation/state/appOnboardingState")),
    ...(await import("../../foundation/native/stored/voiceEnums")),
    ...(await import("../../services/voice/dictation")),
    ...(await import("../../services/voice/voiceRecorderService")),
    ...(await import("../host/keyboardContext")),
    ...(await import("../host/keyboardInputService")),
    ...(await import("../onboardingSteps")),
    ...(await import("./trackedTranscriptActions")),
    ...(await import("./trackedTranscriptState")),
    ...(await import("./useInitTrackedTranscript")),
  }));
  phone.focusText(text);
  const { beginDictation, dispatchDictation } = keyboard;
  return {
    ...keyboard,
    phone,
    /** A dictation up to its text. */
    succeed(refinedText: string, change: DictationChange = {}) {
      const audioId = beginDictation(change.sessionMode) ?? "";
      dispatchDictation("heard", audioId, change);
      dispatchDictation("written", audioId, { refinedText });
    },
  };
}

it("writes each text once, however late the phone comes to it", async () => {
  const { phone, succeed, useInitTrackedTranscript } = await start();
  succeed("before it was shown ");
  const first = renderHook(useInitTrackedTranscript);
  succeed("one ");
  vi.setSystemTime(Date.now() - 60_000);
  await advanceTime(150);
  succeed("two ");
  vi.setSystemTime(Date.now() + 3_000_000);
  await advanceTime(150);
  first.unmount();
  succeed("while it was hidden ");
  renderHook(useInitTrackedTranscript);
  succeed("three");
  await advanceTime(150);
  expect(phone.text.text).toBe("one two three");
});

it.each([
  ["another app", { hostAppBundleId: "com.example.mail" }, "TRANSCRIPT"],
  [
    "another app's selection",
    { hostAppBundleId: "com.example.mail", selectedText: "a" },
    "COMMAND",
  ],
  ["a password field", { hostAppBundleId: "com.example.notes" }, "TRANSCRIPT"],
] as const)(
  "keeps a text that was not spoken for %s, and offers it again",
  async (where, field, mode) => {
    const keyboard = await start();
    const { phone, useDictation } = keyboard;
    renderHook(keyboard.useInitTrackedTranscript);
    if (where.includes("password")) phone.focusField(new FakeTextField("com.example.notes", 7));
    keyboard.succeed("Hello.", { field, sessionMode: keyboard.VoiceSessionModeEnum[mode] });
    await advanceTime(50);
    expect(phone.field.target).toMatchObject({ text: "" });
    expect(useDictation.getState()).toMatchObject({ status: "error", refinedText: "Hello." });
  },
);

it("offers a rewrite again whose text has gone, and writes it at the caret when asked", async () => {
  const keyboard = await start("old text");
  const { phone, useDictation, VoiceSessionModeEnum } = keyboard;
  renderHook(keyboard.useInitTrackedTranscript);
  phone.hostWrites("old text", 0, 3);
  const field = await runTimersUntil(keyboard.keyboardInputService.getInputContext());
  phone.hostWrites("something else ");
  keyboard.succeed("NEW", { sessionMode: VoiceSessionModeEnum.COMMAND, field });
  await advanceTime(2000);
  expect(phone.text.text).toBe("something else ");
  expect(useDictation.getState()).toMatchObject({ status: "error", refinedText: "NEW" });
  await runTimersUntil(keyboard.voiceRecorderService.retryProcessing());
  await advanceTime(2000);
  expect(phone.text.text).toBe("something else NEW");
});

it.each([
  [49, false],
  [50, true],
])("shows that a rewrite of %i characters runs: %s", async (length, isShown) => {
  const keyboard = await start("x".repeat(length));
  const { phone, succeed, useTrackedTranscriptState: history } = keyboard;
  renderHook(keyboard.useInitTrackedTranscript);
  phone.hostWrites(phone.text.text, 0, length);
  const field = await runTimersUntil(keyboard.keyboardInputService.getInputContext());
  succeed("short", { sessionMode: keyboard.VoiceSessionModeEnum.COMMAND, field });
  await advanceTime(2);
  expect(history.getState().isRewriting).toBe(isShown);
  await advanceTime(1000);
  expect(phone.text.text).toBe("short");
  expect(history.getState().isRewriting).toBe(false);
});

it("gives a rewrite up whose text was changed", async () => {
  const keyboard = await start("one two");
  const { TRANSCRIPT, COMMAND } = keyboard.VoiceSessionModeEnum;
  const {
    beginDictation,
    dispatchDictation,
    isDictationActive,
    keyboardInputService: input,
  } = keyboard;
  renderHook(keyboard.useInitTrackedTranscript);
  const field = await runTimersUntil(input.getInputContext());
  for (const mode of [TRANSCRIPT, COMMAND]) {
    const audioId = beginDictation(mode) ?? "";
    dispatchDictation("heard", audioId, { field });
    await runTimersUntil(input.edit("typing", () => input.insertText("x")));
    await advanceTime(1);
    expect(isDictationActive()).toBe(mode === TRANSCRIPT);
    dispatchDictation("dropped", audioId);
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
    renderHook(keyboard.useInitTrackedTranscript, (component) =>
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
  await runTimersUntil(keyboard.darwinEventBusService.emit("onResetRewriteOnboardingInput"));
  await advanceTime(10);
  expect(tracked()).toEqual([sample]);
});
