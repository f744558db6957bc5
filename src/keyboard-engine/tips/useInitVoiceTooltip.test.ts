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

/**
 * Renders the onboarding tips with Talvoran's main app or another app as the host app.
 * `getVisibleTips` returns the names of the visible tips.
 */
function renderTips(isSelfApp = true) {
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
  const getVisibleTips = () =>
    Object.entries(hook.current)
      .filter(([, value]) => value === true)
      .map(([name]) => name.replace("TipVisible", ""));
  return { getVisibleTips, hide: hook.unmount };
}

const setOnboardingProgress = (progress: Parameters<typeof useAppOnboardingState.setState>[0]) =>
  flushSync(() => useAppOnboardingState.setState(progress));

function setDictation(sessionMode: VoiceSessionModeEnum, status = RECORDING) {
  flushSync(() => useDictation.setState({ status, sessionMode }));
}

const advanceTime = (durationMs: number) => flushSync(() => vi.advanceTimersByTime(durationMs));

it.each([
  [DICTATE, TRANSCRIPT, "Dictation", 8500],
  [EDIT_DICTATION, COMMAND, "EditDictation", 3500],
  [EDIT_SELECTED, COMMAND, "EditSelected", 3500],
  [TRANSLATE, TRANSLATION, "Translation", 4500],
])(
  "onboarding step %i: shows a tip for starting a recording, then a tip for stopping it",
  (step, mode, name, delay) => {
    setOnboardingProgress({ currentOnboardingStep: step });
    const { getVisibleTips } = renderTips();
    expect(getVisibleTips()).toEqual([`start${name}`]);
    setOnboardingProgress({ [`hasStart${name}`]: true });
    setDictation(mode);
    advanceTime(delay - 1);
    expect(getVisibleTips()).toEqual([`start${name}`]);
    advanceTime(1);
    expect(getVisibleTips()).toEqual([`finish${name}`]);
    flushSync(() => useDictation.setState({ status: VoiceRecorderStatusEnum.PROCESSING }));
    expect(getVisibleTips()).toEqual([]);
  },
);

it("hides an onboarding tip outside the main app, after an error, and after the user has followed it", () => {
  setOnboardingProgress({ currentOnboardingStep: DICTATE });
  expect(renderTips(false).getVisibleTips()).toEqual([]);
  useDictation.setState({ status: ERROR });
  expect(renderTips().getVisibleTips()).toEqual([]);
  setOnboardingProgress({ hasStartDictation: true });
  useDictation.setState({ status: IDLE });
  expect(renderTips().getVisibleTips()).toEqual([]);
});

it("a change of the onboarding progress restarts the delay before the next tip", () => {
  setOnboardingProgress({ currentOnboardingStep: DICTATE, hasStartDictation: true });
  const { getVisibleTips } = renderTips();
  setDictation(TRANSCRIPT);
  advanceTime(8000);
  setOnboardingProgress({ hasFinishDictation: false });
  advanceTime(8000);
  expect(getVisibleTips()).toEqual([]);
  advanceTime(500);
  expect(getVisibleTips()).toEqual(["finishDictation"]);
});

it("hides an onboarding tip when the onboarding step ends", () => {
  setOnboardingProgress({ currentOnboardingStep: DICTATE });
  const { getVisibleTips } = renderTips();
  flushSync(() => useAppOnboardingState.setState({}, true));
  expect(getVisibleTips()).toEqual([]);
});

it("going back to the previous onboarding step hides all tips until the keyboard is reopened", () => {
  setOnboardingProgress({ currentOnboardingStep: EDIT_SELECTED });
  const firstKeyboard = renderTips();
  setOnboardingProgress({ currentOnboardingStep: EDIT_DICTATION });
  expect(firstKeyboard.getVisibleTips()).toEqual([]);
  firstKeyboard.hide();
  expect(renderTips().getVisibleTips()).toEqual(["startEditDictation"]);
});

it("the hint that tap or long press is disabled disappears after three seconds", () => {
  setOnboardingProgress({ currentOnboardingStep: DICTATE });
  const { getVisibleTips } = renderTips();
  flushSync(voiceTooltipActions.showDisableHoldTip);
  advanceTime(2000);
  flushSync(voiceTooltipActions.showDisableTapTip);
  advanceTime(2999);
  expect(getVisibleTips()).toEqual(["startDictation", "disableTap", "disableHold"]);
  advanceTime(1);
  expect(getVisibleTips()).toEqual(["startDictation"]);
  flushSync(voiceTooltipActions.showDisableTapTip);
  flushSync(voiceTooltipActions.showRewriteHoldHintTip);
  expect(getVisibleTips()).toEqual(["startDictation", "rewriteHoldHint"]);
  advanceTime(3000);
  expect(getVisibleTips()).toEqual(["startDictation"]);
});
