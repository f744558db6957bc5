import { StyleSheet } from "react-native";
import { IS_NARROW_SCREEN } from "../../../../foundation/platformConstants";
import { useTranslation } from "../../../../i18n/i18n";
import { useVoiceTooltipState } from "../../../../keyboard-engine/tips/voiceTooltipState";
import { TextWithIcon } from "../../shell/TextWithIcon";
import { TipBubble } from "../TipBubble";
import { tipStyles } from "./tipStyles";
import { useIsReadyToSpeak } from "./useIsReadyToSpeak";

interface Props {
  /** Whether the tip is about the start or about the end of a dictation. */
  type: "start" | "finish";
}

/** Teaches a newcomer that a tap starts and ends a dictation. */
export function SpeakTip({ type }: Props) {
  return type === "start" ? <StartTip /> : <FinishTip />;
}

function StartTip() {
  const { t } = useTranslation();
  const { disableHoldTipVisible } = useVoiceTooltipState();
  if (!useIsReadyToSpeak()) return null;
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
