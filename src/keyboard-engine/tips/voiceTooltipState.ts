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
  // These hints temporarily replace the text of the visible start tip.
  disableTapTipVisible: false,
  disableHoldTipVisible: false,
  rewriteHoldHintTipVisible: false,
};

type TipVisibility = typeof ALL_TIPS_HIDDEN;

const HINT_DURATION_MS = 3000;

/** Stores which onboarding tips are visible when the host app is Talvoran's main app. */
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

/**
 * Returns which onboarding tips are visible, and the actions that show and hide them. If the host
 * app isn't Talvoran's main app, all tips are hidden, because only the main app has an onboarding.
 */
export function useVoiceTooltipState(): VoiceTooltipState {
  const visibility = voiceTooltipStore();
  const { isSelfApp } = useKeyboardContext();
  return { ...(isSelfApp ? visibility : ALL_TIPS_HIDDEN), ...voiceTooltipActions };
}
