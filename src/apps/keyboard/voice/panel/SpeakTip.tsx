import { StyleSheet } from "react-native";
import { IS_NARROW_SCREEN } from "../../../../foundation/platformConstants";
import { useTranslation } from "../../../../i18n/i18n";
import { useVoiceTooltipState } from "../../../../keyboard-engine/tips/voiceTooltipState";
import { TextWithIcon } from "../../shell/TextWithIcon";
import { TipBubble } from "../TipBubble";
import { tipStyles } from "./tipStyles";
import { useCanShowStartTips } from "./useCanShowStartTips";

interface Props {
  /** Whether the tip explains how to start or how to finish a dictation. */
  type: "start" | "finish";
}

/** Tip for new users: a tap on the voice button starts a dictation, and another tap finishes it. */
export function SpeakTip({ type }: Props) {
  return type === "start" ? <StartTip /> : <FinishTip />;
}

function StartTip() {
  const { t } = useTranslation();
  const { disableHoldTipVisible } = useVoiceTooltipState();
  if (!useCanShowStartTips()) return null;
  const textVariant = disableHoldTipVisible ? "start_after_hold" : "start";
  return (
    <TipBubble pointerDirection="down" id="speak-tip" style={tipStyles.overButton}>
      <TextWithIcon
        text={t(`voice_dictation__speak_tip__${textVariant}`)}
        iconName="microphone"
        style={textStyle}
      />
    </TipBubble>
  );
}

function FinishTip() {
  const { t } = useTranslation();
  return (
    <TipBubble pointerDirection="down" id="speak-tip" style={tipStyles.atTop}>
      <TextWithIcon
        text={t("voice_dictation__speak_tip__finish")}
        iconName="wave"
        style={textStyle}
      />
    </TipBubble>
  );
}

const styles = StyleSheet.create({ narrow: { fontSize: 12, lineHeight: 18 } });
const textStyle = [tipStyles.text, IS_NARROW_SCREEN && styles.narrow];
