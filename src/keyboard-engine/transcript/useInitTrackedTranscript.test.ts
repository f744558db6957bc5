// @vitest-environment jsdom
import { createElement } from "react";
import { flushSync } from "react-dom";
import { beforeEach, expect, it, vi } from "vitest";
import { FakeTextField } from "../../../phone/testing/FakeTextField";
import { advanceTime, runTimersUntil } from "../../../phone/testing/fakeTime";
import { renderHook } from "../../../phone/testing/renderHook";
import { TestPhone } from "../../../phone/testing/TestPhone";
import type { DictationChange } from "../../services/voice/dictation";

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
  return () => vi.useRealTimers();
});

async function openKeyboard(text = "") {
  const phone = new TestPhone();
  const keyboard = await phone.loadInApp("keyboard", async () => ({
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
  phone.focusTextField(text);
  const { beginDictation, dispatchDictation } = keyboard;
  return {
    ...keyboard,
    phone,
    /** Simulates a complete dictation with the transcript `refinedText`. */
    completeDictation(refinedText: string, change: DictationChange = {}) {
      const audioId = beginDictation(change.sessionMode) ?? "";
      dispatchDictation("recordingStarted", audioId, change);
      dispatchDictation("textReceived", audioId, { refinedText });
    },
  };
}

it("inserts a transcript only if it arrives while the keyboard is visible", async () => {
  const { phone, completeDictation, useInitTrackedTranscript } = await openKeyboard();
  completeDictation("before it was shown ");
  const firstHook = renderHook(useInitTrackedTranscript);
  completeDictation("one ");
  vi.setSystemTime(Date.now() - 60_000);
  await advanceTime(150);
  completeDictation("two ");
  vi.setSystemTime(Date.now() + 3_000_000);
  await advanceTime(150);
  firstHook.unmount();
  completeDictation("while it was hidden ");
  renderHook(useInitTrackedTranscript);
  completeDictation("three");
  await advanceTime(150);
  expect(phone.textField.text).toBe("one two three");
});

it.each([
  ["another app", { hostAppBundleId: "com.example.mail" }, "TRANSCRIPT"],
  ["another app (rewrite)", { hostAppBundleId: "com.example.mail", selectedText: "a" }, "COMMAND"],
  ["a password field", { hostAppBundleId: "com.example.notes" }, "TRANSCRIPT"],
] as const)(
  "offers Retry instead of inserting the transcript if the focus has moved to %s",
  async (target, field, mode) => {
    const keyboard = await openKeyboard();
    const { phone, useDictation } = keyboard;
    renderHook(keyboard.useInitTrackedTranscript);
    if (target.includes("password")) phone.focusField(new FakeTextField("com.example.notes", 7));
    keyboard.completeDictation("Hello.", {
      field,
      sessionMode: keyboard.VoiceSessionModeEnum[mode],
    });
    await advanceTime(50);
    expect(phone.hostField.textField).toMatchObject({ text: "" });
    expect(useDictation.getState()).toMatchObject({ status: "error", refinedText: "Hello." });
  },
);

it("if the text to rewrite is gone, Retry inserts the rewritten text at the cursor", async () => {
  const keyboard = await openKeyboard("old text");
  const { phone, useDictation, VoiceSessionModeEnum } = keyboard;
  renderHook(keyboard.useInitTrackedTranscript);
  phone.changeHostText("old text", 0, 3);
  const field = await runTimersUntil(keyboard.keyboardInputService.getInputContext());
  phone.changeHostText("something else ");
  keyboard.completeDictation("NEW", { sessionMode: VoiceSessionModeEnum.COMMAND, field });
  await advanceTime(2000);
  expect(phone.textField.text).toBe("something else ");
  expect(useDictation.getState()).toMatchObject({ status: "error", refinedText: "NEW" });
  await runTimersUntil(keyboard.voiceRecorderService.retryProcessing());
  await advanceTime(2000);
  expect(phone.textField.text).toBe("something else NEW");
});

it.each([
  [49, false],
  [50, true],
])(
  "shows a progress indicator while rewriting a text of %i characters: %s",
  async (length, isProgressShown) => {
    const keyboard = await openKeyboard("x".repeat(length));
    const {
      phone,
      completeDictation,
      useTrackedTranscriptState: trackedTranscriptState,
    } = keyboard;
    renderHook(keyboard.useInitTrackedTranscript);
    phone.changeHostText(phone.textField.text, 0, length);
    const field = await runTimersUntil(keyboard.keyboardInputService.getInputContext());
    completeDictation("short", { sessionMode: keyboard.VoiceSessionModeEnum.COMMAND, field });
    await advanceTime(2);
    expect(trackedTranscriptState.getState().isRewriting).toBe(isProgressShown);
    await advanceTime(1000);
    expect(phone.textField.text).toBe("short");
    expect(trackedTranscriptState.getState().isRewriting).toBe(false);
  },
);

it("typing during the recording cancels a rewrite, but not a normal dictation", async () => {
  const keyboard = await openKeyboard("one two");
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
    dispatchDictation("recordingStarted", audioId, { field });
    await runTimersUntil(input.edit("typing", () => input.insertText("x")));
    await advanceTime(1);
    expect(isDictationActive()).toBe(mode === TRANSCRIPT);
    dispatchDictation("discarded", audioId);
  }
});

it("the onboarding's sample text can be rewritten like dictated text", async () => {
  const keyboard = await openKeyboard();
  const { EDIT_DICTATION, EDIT_SELECTED } = keyboard.ONBOARDING_STEP_MAP;
  const sampleText = keyboard.ONBOARDING_INPUT_VALUE_MAP.EDIT_DICTATION;
  const getTrackedTexts = () =>
    keyboard.useTrackedTranscriptState.getState().contextStack.map((action) => action.insertedText);
  const setOnboardingStep = (currentOnboardingStep: number) =>
    keyboard.useAppOnboardingState.setState({ currentOnboardingStep });
  const renderOverApp = (isSelfApp: boolean) =>
    renderHook(keyboard.useInitTrackedTranscript, (component) =>
      createElement(
        keyboard.KeyboardContext.Provider,
        { value: { isReady: true, isSelfApp, keyboardId: "", hostAppBundleId: "" } },
        component,
      ),
    );
  flushSync(() => setOnboardingStep(EDIT_DICTATION));
  renderOverApp(false).unmount();
  expect(getTrackedTexts()).toEqual([]);

  renderOverApp(true);
  expect(getTrackedTexts()).toEqual([sampleText]);
  flushSync(() => setOnboardingStep(EDIT_SELECTED));
  expect(getTrackedTexts()).toEqual([]);
  await runTimersUntil(keyboard.darwinEventBusService.emit("onResetRewriteOnboardingInput"));
  await advanceTime(10);
  expect(getTrackedTexts()).toEqual([sampleText]);
});
