import { StyleSheet } from "react-native";
import { IS_NARROW_SCREEN, isNarrowLayoutWidth } from "../../../../foundation/platformConstants";
import { useTranslation } from "../../../../i18n/i18n";
import { useVoiceTooltipState } from "../../../../keyboard-engine/tips/voiceTooltipState";
import { useGestureInfoState } from "../../shell/gestureInfo";
import { RewriteHoldHint } from "../../shell/notices/RewriteHoldHint";
import { TextWithIcon } from "../../shell/TextWithIcon";
import {
  getVoiceFooterRewriteFinishTipLeft,
  VOICE_FOOTER_ACTION_BUTTON_SIZE,
  VOICE_FOOTER_REWRITE_START_TRIANGLE_MARGIN_LEFT,
} from "../footer/footerLayout";
import { TipBubble } from "../TipBubble";

interface Props {
  /** Whether the tip explains how to start or how to finish a rewrite. */
  type: "start" | "finish";
  rewriteButtonLeft: number;
}

/**
 * Tip for new users. It explains that a tap on the rewrite button starts a spoken instruction, and
 * that another tap finishes it.
 */
export function RewriteTip({ type, rewriteButtonLeft }: Props) {
  return type === "start" ? (
    <StartTip left={rewriteButtonLeft} />
  ) : (
    <FinishTip left={getVoiceFooterRewriteFinishTipLeft(rewriteButtonLeft)} />
  );
}

function StartTip({ left }: { left: number }) {
  const { t } = useTranslation();
  const { rewriteHoldHintTipVisible } = useVoiceTooltipState();
  const isNarrow = useGestureInfoState((state) => isNarrowLayoutWidth(state.containerWidth));
  // On a narrow keyboard, the hint about holding the button doesn't fit at the normal font size.
  const isSmall = rewriteHoldHintTipVisible && isNarrow;
  return (
    <TipBubble
      pointerDirection="down"
      id="rewrite-tip"
      style={[styles.overButton, { left }]}
      bubbleStyle={isSmall && styles.smallBubble}
      pointerStyle={styles.pointer}
    >
      {rewriteHoldHintTipVisible ? (
        <RewriteHoldHint
          iconSize={isSmall ? 16 : 20}
          style={[textStyle, isSmall && styles.narrow]}
        />
      ) : (
        <TextWithIcon
          text={t("voice_rewrite__rewrite_tip__start")}
          iconName="rewrite"
          style={textStyle}
        />
      )}
    </TipBubble>
  );
}

function FinishTip({ left }: { left: number }) {
  const { t } = useTranslation();
  return (
    <TipBubble pointerDirection="left" id="rewrite-tip" style={[styles.besideButton, { left }]}>
      <TextWithIcon
        text={t("voice_dictation__speak_tip__finish")}
        iconName="wave"
        style={textStyle}
      />
    </TipBubble>
  );
}

const styles = StyleSheet.create({
  // `right` limits the tooltip's width. Otherwise, long text would make it as wide as the keyboard,
  // and its end would be cut off.
  overButton: {
    position: "absolute",
    right: 12,
    bottom: VOICE_FOOTER_ACTION_BUTTON_SIZE + 9,
    alignItems: "flex-start",
  },
  besideButton: { position: "absolute", right: 12, bottom: 4, justifyContent: "flex-end" },
  smallBubble: { padding: 8 },
  // Points to the middle of the rewrite button.
  pointer: {
    alignSelf: "flex-start",
    marginLeft: VOICE_FOOTER_REWRITE_START_TRIANGLE_MARGIN_LEFT,
  },
  text: { flexShrink: 1, fontSize: 13, lineHeight: 18 },
  narrow: { fontSize: 10 },
});
const textStyle = [styles.text, IS_NARROW_SCREEN && styles.narrow];
