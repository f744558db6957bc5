import { create } from "zustand";
import { useKeyboardContext } from "../host/keyboardContext";

const ALL_TIPS_HIDDEN = {
  startDictationTipVisible: false,
  finishDictationTipVisible: false,
  startEditDictationTipVisible: false,
  finishEditDictationTipVisible: false,
  startEditSelectedTipVisible: false,
  finishEditSelectedTipVisible: false,
  startTranslationTipVisible: false,
  finishTranslationTipVisible: false,
  // These hints only change the text of the start tip that is visible.
  disableTapTipVisible: false,
  disableHoldTipVisible: false,
  rewriteHoldHintTipVisible: false,
};

type TipVisibility = typeof ALL_TIPS_HIDDEN;

const HINT_DURATION_MS = 3000;

/** The visibility of the onboarding tips, regardless of the host app. */
export const voiceTooltipStore = create<TipVisibility>()(() => ALL_TIPS_HIDDEN);

let hintTimer: ReturnType<typeof setTimeout> | undefined;

const createShowAction = (tip: keyof TipVisibility) => () =>
  voiceTooltipStore.setState({ ...ALL_TIPS_HIDDEN, [tip]: true });

function showHint(
  visibleHint: Partial<TipVisibility>,
  visibilityAfter: Partial<TipVisibility>,
): void {
  clearTimeout(hintTimer);
  voiceTooltipStore.setState(visibleHint);
  hintTimer = setTimeout(() => voiceTooltipStore.setState(visibilityAfter), HINT_DURATION_MS);
}

const DISABLE_TIPS_HIDDEN = { disableTapTipVisible: false, disableHoldTipVisible: false };

export const voiceTooltipActions = {
  showStartDictationTip: createShowAction("startDictationTipVisible"),
  showFinishDictationTip: createShowAction("finishDictationTipVisible"),
  showStartEditDictationTip: createShowAction("startEditDictationTipVisible"),
  showFinishEditDictationTip: createShowAction("finishEditDictationTipVisible"),
  showStartEditSelectedTip: createShowAction("startEditSelectedTipVisible"),
  showFinishEditSelectedTip: createShowAction("finishEditSelectedTipVisible"),
  showStartTranslationTip: createShowAction("startTranslationTipVisible"),
  showFinishTranslationTip: createShowAction("finishTranslationTipVisible"),

  showDisableTapTip: () => showHint({ disableTapTipVisible: true }, DISABLE_TIPS_HIDDEN),
  showDisableHoldTip: () => showHint({ disableHoldTipVisible: true }, DISABLE_TIPS_HIDDEN),
  showRewriteHoldHintTip: () =>
    showHint(
      { ...DISABLE_TIPS_HIDDEN, rewriteHoldHintTipVisible: true },
      { ...DISABLE_TIPS_HIDDEN, rewriteHoldHintTipVisible: false },
    ),

  hideAllTooltip(): void {
    clearTimeout(hintTimer);
    voiceTooltipStore.setState(ALL_TIPS_HIDDEN);
  },
};

export type VoiceTooltipState = TipVisibility & typeof voiceTooltipActions;

/** The onboarding is in Talvoran's own main app. In other host apps, all tips count as hidden. */
export function useVoiceTooltipState(): VoiceTooltipState {
  const visibility = voiceTooltipStore();
  const { isSelfApp } = useKeyboardContext();
  return { ...(isSelfApp ? visibility : ALL_TIPS_HIDDEN), ...voiceTooltipActions };
}
