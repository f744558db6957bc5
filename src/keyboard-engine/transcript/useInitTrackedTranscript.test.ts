// @vitest-environment jsdom
import { createElement } from "react";
import { flushSync } from "react-dom";
import { beforeEach, expect, it, vi } from "vitest";
import { finish, pass } from "../../../phone/testing/fakeTime";
import { mountHook } from "../../../phone/testing/mountHook";
import { PlainText } from "../../../phone/testing/PlainText";
import { TestPhone } from "../../../phone/testing/phone";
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
  const { ask, dictate } = keyboard;
  return {
    ...keyboard,
    phone,
    /** A dictation up to its text. */
    succeed(refinedText: string, change: DictationChange = {}) {
      const audioId = ask(change.sessionMode) ?? "";
      dictate("heard", audioId, change);
      dictate("written", audioId, { refinedText });
    },
  };
}

it("writes each text once, however late the phone comes to it", async () => {
  const { phone, succeed, useInitTrackedTranscript } = await start();
  succeed("before it was shown ");
  const first = mountHook(useInitTrackedTranscript);
  succeed("one ");
  vi.setSystemTime(Date.now() - 60_000);
  await pass(150);
  succeed("two ");
  vi.setSystemTime(Date.now() + 3_000_000);
  await pass(150);
  first.unmount();
  succeed("while it was hidden ");
  mountHook(useInitTrackedTranscript);
  succeed("three");
  await pass(150);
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
    mountHook(keyboard.useInitTrackedTranscript);
    if (where.includes("password")) phone.focusField(new PlainText("com.example.notes", 7));
    keyboard.succeed("Hello.", { field, sessionMode: keyboard.VoiceSessionModeEnum[mode] });
    await pass(50);
    expect(phone.field.target).toMatchObject({ text: "" });
    expect(useDictation.getState()).toMatchObject({ status: "error", refinedText: "Hello." });
  },
);

it("offers a rewrite again whose text has gone, and writes it at the caret when asked", async () => {
  const keyboard = await start("old text");
  const { phone, useDictation, VoiceSessionModeEnum } = keyboard;
  mountHook(keyboard.useInitTrackedTranscript);
  phone.hostWrites("old text", 0, 3);
  const field = await finish(keyboard.keyboardInputService.getInputContext());
  phone.hostWrites("something else ");
  keyboard.succeed("NEW", { sessionMode: VoiceSessionModeEnum.COMMAND, field });
  await pass(2000);
  expect(phone.text.text).toBe("something else ");
  expect(useDictation.getState()).toMatchObject({ status: "error", refinedText: "NEW" });
  await finish(keyboard.voiceRecorderService.retryProcessing());
  await pass(2000);
  expect(phone.text.text).toBe("something else NEW");
});

it.each([
  [49, false],
  [50, true],
])("shows that a rewrite of %i characters runs: %s", async (length, isShown) => {
  const keyboard = await start("x".repeat(length));
  const { phone, succeed, useTrackedTranscriptState: history } = keyboard;
  mountHook(keyboard.useInitTrackedTranscript);
  phone.hostWrites(phone.text.text, 0, length);
  const field = await finish(keyboard.keyboardInputService.getInputContext());
  succeed("short", { sessionMode: keyboard.VoiceSessionModeEnum.COMMAND, field });
  await pass(2);
  expect(history.getState().isRewriting).toBe(isShown);
  await pass(1000);
  expect(phone.text.text).toBe("short");
  expect(history.getState().isRewriting).toBe(false);
});

it("gives a rewrite up whose text was changed", async () => {
  const keyboard = await start("one two");
  const { TRANSCRIPT, COMMAND } = keyboard.VoiceSessionModeEnum;
  const { ask, dictate, isUnderWay, keyboardInputService: input } = keyboard;
  mountHook(keyboard.useInitTrackedTranscript);
  const field = await finish(input.getInputContext());
  for (const mode of [TRANSCRIPT, COMMAND]) {
    const audioId = ask(mode) ?? "";
    dictate("heard", audioId, { field });
    await finish(input.edit("typing", () => input.insertText("x")));
    await pass(1);
    expect(isUnderWay()).toBe(mode === TRANSCRIPT);
    dictate("dropped", audioId);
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
