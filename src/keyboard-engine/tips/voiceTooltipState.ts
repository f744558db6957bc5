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

const TEMPORARY_TIP_DURATION_MS = 3000;

/** Stores which onboarding tips are visible when the host app is Talvoran's main app. */
export const voiceTooltipStore = create<TipVisibility>()(() => ALL_TIPS_HIDDEN);

let temporaryTipTimer: ReturnType<typeof setTimeout> | undefined;

const createShowTipAction = (tip: keyof TipVisibility) => () =>
  voiceTooltipStore.setState({ ...ALL_TIPS_HIDDEN, [tip]: true });

function showTemporaryTip(
  visibleTip: Partial<TipVisibility>,
  visibilityAfter: Partial<TipVisibility>,
): void {
  clearTimeout(temporaryTipTimer);
  voiceTooltipStore.setState(visibleTip);
  temporaryTipTimer = setTimeout(
    () => voiceTooltipStore.setState(visibilityAfter),
    TEMPORARY_TIP_DURATION_MS,
  );
}

const DISABLE_TIPS_HIDDEN = { disableTapTipVisible: false, disableHoldTipVisible: false };

export const voiceTooltipActions = {
  showStartDictationTip: createShowTipAction("startDictationTipVisible"),
  showFinishDictationTip: createShowTipAction("finishDictationTipVisible"),
  showStartEditDictationTip: createShowTipAction("startEditDictationTipVisible"),
  showFinishEditDictationTip: createShowTipAction("finishEditDictationTipVisible"),
  showStartEditSelectedTip: createShowTipAction("startEditSelectedTipVisible"),
  showFinishEditSelectedTip: createShowTipAction("finishEditSelectedTipVisible"),
  showStartTranslationTip: createShowTipAction("startTranslationTipVisible"),
  showFinishTranslationTip: createShowTipAction("finishTranslationTipVisible"),

  showDisableTapTip: () => showTemporaryTip({ disableTapTipVisible: true }, DISABLE_TIPS_HIDDEN),
  showDisableHoldTip: () => showTemporaryTip({ disableHoldTipVisible: true }, DISABLE_TIPS_HIDDEN),
  showRewriteHoldHintTip: () =>
    showTemporaryTip(
      { ...DISABLE_TIPS_HIDDEN, rewriteHoldHintTipVisible: true },
      { ...DISABLE_TIPS_HIDDEN, rewriteHoldHintTipVisible: false },
    ),

  hideAllTooltip(): void {
    clearTimeout(temporaryTipTimer);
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
