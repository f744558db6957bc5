// @vitest-environment jsdom

import { createElement } from "react";
import { flushSync } from "react-dom";
import { beforeEach, expect, it, vi } from "vitest";
import { renderHook } from "../../../phone/testing/renderHook";
import {
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "../../foundation/native/stored/voiceEnums";
import { useAppOnboardingState } from "../../foundation/state/appOnboardingState";
import { useDictation } from "../../services/voice/dictation";
import { KeyboardContext } from "../host/keyboardContext";
import { ONBOARDING_STEP_MAP } from "../onboardingSteps";
import { useInitVoiceTooltip } from "./useInitVoiceTooltip";
import { useVoiceTooltipState, voiceTooltipActions } from "./voiceTooltipState";

const { DICTATE, EDIT_DICTATION, EDIT_SELECTED, TRANSLATE } = ONBOARDING_STEP_MAP;
const { IDLE, RECORDING, ERROR } = VoiceRecorderStatusEnum;
const { TRANSCRIPT, COMMAND, TRANSLATION } = VoiceSessionModeEnum;

beforeEach(() => {
  vi.useFakeTimers();
  useAppOnboardingState.setState({}, true);
  useDictation.setState({ status: IDLE });
  return () => vi.useRealTimers();
});

/** The keyboard over an app; gives the names of the tips that show. */
function show(isSelfApp = true) {
  const hook = renderHook(
    () => {
      useInitVoiceTooltip();
      return useVoiceTooltipState();
    },
    (component) =>
      createElement(
        KeyboardContext.Provider,
        { value: { isReady: true, isSelfApp, keyboardId: "", hostAppBundleId: "" } },
        component,
      ),
  );
  const tips = () =>
    Object.entries(hook.current)
      .filter(([, value]) => value === true)
      .map(([name]) => name.replace("TipVisible", ""));
  return { tips, hide: hook.unmount };
}

const onboard = (progress: Parameters<typeof useAppOnboardingState.setState>[0]) =>
  flushSync(() => useAppOnboardingState.setState(progress));

function record(sessionMode: VoiceSessionModeEnum, status = RECORDING) {
  flushSync(() => useDictation.setState({ status, sessionMode }));
}

const pass = (milliseconds: number) => flushSync(() => vi.advanceTimersByTime(milliseconds));

it.each([
  [DICTATE, TRANSCRIPT, "Dictation", 8500],
  [EDIT_DICTATION, COMMAND, "EditDictation", 3500],
  [EDIT_SELECTED, COMMAND, "EditSelected", 3500],
  [TRANSLATE, TRANSLATION, "Translation", 4500],
])("says in step %i how to begin, and later how to end", (step, mode, name, delay) => {
  onboard({ currentOnboardingStep: step });
  const { tips } = show();
  expect(tips()).toEqual([`start${name}`]);
  onboard({ [`hasStart${name}`]: true });
  record(mode);
  pass(delay - 1);
  expect(tips()).toEqual([`start${name}`]);
  pass(1);
  expect(tips()).toEqual([`finish${name}`]);
  flushSync(() => useDictation.setState({ status: VoiceRecorderStatusEnum.PROCESSING }));
  expect(tips()).toEqual([]);
});

it("says nothing outside its own app, after an error, or to who has done it already", () => {
  onboard({ currentOnboardingStep: DICTATE });
  expect(show(false).tips()).toEqual([]);
  useDictation.setState({ status: ERROR });
  expect(show().tips()).toEqual([]);
  onboard({ hasStartDictation: true });
  useDictation.setState({ status: IDLE });
  expect(show().tips()).toEqual([]);
});

it("waits anew when the progress is read late", () => {
  onboard({ currentOnboardingStep: DICTATE, hasStartDictation: true });
  const { tips } = show();
  record(TRANSCRIPT);
  pass(8000);
  onboard({ hasFinishDictation: false });
  pass(8000);
  expect(tips()).toEqual([]);
  pass(500);
  expect(tips()).toEqual(["finishDictation"]);
});

it("shows no tip of a step that has gone", () => {
  onboard({ currentOnboardingStep: DICTATE });
  const { tips } = show();
  flushSync(() => useAppOnboardingState.setState({}, true));
  expect(tips()).toEqual([]);
});

it("hides every tip on a step back, and shows it again with the keyboard", () => {
  onboard({ currentOnboardingStep: EDIT_SELECTED });
  const first = show();
  onboard({ currentOnboardingStep: EDIT_DICTATION });
  expect(first.tips()).toEqual([]);
  first.hide();
  expect(show().tips()).toEqual(["startEditDictation"]);
});

it("changes the words of a tip for three seconds", () => {
  onboard({ currentOnboardingStep: DICTATE });
  const { tips } = show();
  flushSync(voiceTooltipActions.showDisableHoldTip);
  pass(2000);
  flushSync(voiceTooltipActions.showDisableTapTip);
  pass(2999);
  expect(tips()).toEqual(["startDictation", "disableTap", "disableHold"]);
  pass(1);
  expect(tips()).toEqual(["startDictation"]);
  flushSync(voiceTooltipActions.showDisableTapTip);
  flushSync(voiceTooltipActions.showRewriteHoldHintTip);
  expect(tips()).toEqual(["startDictation", "rewriteHoldHint"]);
  pass(3000);
  expect(tips()).toEqual(["startDictation"]);
});
