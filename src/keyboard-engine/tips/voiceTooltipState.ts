import { create } from "zustand";
import { useKeyboardContext } from "../host/keyboardContext";

const HIDDEN = {
  startDictationTipVisible: false,
  finishDictationTipVisible: false,
  startEditDictationTipVisible: false,
  finishEditDictationTipVisible: false,
  startEditSelectedTipVisible: false,
  finishEditSelectedTipVisible: false,
  startTranslationTipVisible: false,
  finishTranslationTipVisible: false,
  // The hints below only change the words of the start tip that is showing.
  disableTapTipVisible: false,
  disableHoldTipVisible: false,
  rewriteHoldHintTipVisible: false,
};

type Flags = typeof HIDDEN;

const HINT_DURATION = 3000;

/** The tips of the onboarding, whichever app the keyboard is over. */
export const voiceTooltipStore = create<Flags>()(() => HIDDEN);

let hintTimer: ReturnType<typeof setTimeout> | undefined;

const show = (tip: keyof Flags) => () => voiceTooltipStore.setState({ ...HIDDEN, [tip]: true });

function showHint(hint: Partial<Flags>, after: Partial<Flags>): void {
  clearTimeout(hintTimer);
  voiceTooltipStore.setState(hint);
  hintTimer = setTimeout(() => voiceTooltipStore.setState(after), HINT_DURATION);
}

const NO_DISABLE_TIPS = { disableTapTipVisible: false, disableHoldTipVisible: false };

export const voiceTooltipActions = {
  showStartDictationTip: show("startDictationTipVisible"),
  showFinishDictationTip: show("finishDictationTipVisible"),
  showStartEditDictationTip: show("startEditDictationTipVisible"),
  showFinishEditDictationTip: show("finishEditDictationTipVisible"),
  showStartEditSelectedTip: show("startEditSelectedTipVisible"),
  showFinishEditSelectedTip: show("finishEditSelectedTipVisible"),
  showStartTranslationTip: show("startTranslationTipVisible"),
  showFinishTranslationTip: show("finishTranslationTipVisible"),

  showDisableTapTip: () => showHint({ disableTapTipVisible: true }, NO_DISABLE_TIPS),
  showDisableHoldTip: () => showHint({ disableHoldTipVisible: true }, NO_DISABLE_TIPS),
  showRewriteHoldHintTip: () =>
    showHint(
      { ...NO_DISABLE_TIPS, rewriteHoldHintTipVisible: true },
      { ...NO_DISABLE_TIPS, rewriteHoldHintTipVisible: false },
    ),

  hideAllTooltip(): void {
    clearTimeout(hintTimer);
    voiceTooltipStore.setState(HIDDEN);
  },
};

export type VoiceTooltipState = Flags & typeof voiceTooltipActions;

/** Tips show only where the onboarding is: outside Talvoran's own app every flag reads false. */
export function useVoiceTooltipState(): VoiceTooltipState {
  const flags = voiceTooltipStore();
  const { isSelfApp } = useKeyboardContext();
  return { ...(isSelfApp ? flags : HIDDEN), ...voiceTooltipActions };
}
