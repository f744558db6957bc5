/** Footer sizes in points. The rewrite controls use them too, to line up with the footer. */
export const VOICE_FOOTER_ACTION_BUTTON_SIZE = 48;
export const VOICE_FOOTER_RIGHT_CLUSTER_OFFSET_NARROW = 14;
export const VOICE_FOOTER_RIGHT_CLUSTER_OFFSET_WIDE = 18;
export const VOICE_FOOTER_V_GAP_NARROW = 10;
export const VOICE_FOOTER_V_GAP_WIDE = 12;
export const VOICE_FOOTER_REWRITE_TITLE_GAP = 24;
export const VOICE_FOOTER_REWRITE_FINISH_TIP_GAP = 18;
export const VOICE_FOOTER_REWRITE_START_TRIANGLE_MARGIN_LEFT = 18;

export const getVoiceFooterRightClusterOffset = (isNarrow: boolean): number =>
  isNarrow ? VOICE_FOOTER_RIGHT_CLUSTER_OFFSET_NARROW : VOICE_FOOTER_RIGHT_CLUSTER_OFFSET_WIDE;

export const getVoiceFooterVerticalGap = (isNarrow: boolean): number =>
  isNarrow ? VOICE_FOOTER_V_GAP_NARROW : VOICE_FOOTER_V_GAP_WIDE;

/** The left buttons have the same inset as the right buttons. */
export const getVoiceFooterRewriteButtonLeft = getVoiceFooterRightClusterOffset;

export const getVoiceFooterRewriteTitleLeft = (buttonLeft: number): number =>
  buttonLeft + VOICE_FOOTER_ACTION_BUTTON_SIZE + VOICE_FOOTER_REWRITE_TITLE_GAP;

export const getVoiceFooterRewriteFinishTipLeft = (buttonLeft: number): number =>
  buttonLeft + VOICE_FOOTER_ACTION_BUTTON_SIZE + VOICE_FOOTER_REWRITE_FINISH_TIP_GAP;

export function resolveVoiceFooterRewriteLayout(isNarrow: boolean) {
  const buttonLeft = getVoiceFooterRewriteButtonLeft(isNarrow);
  return { buttonLeft, titleLeft: getVoiceFooterRewriteTitleLeft(buttonLeft) };
}
