import { StyleSheet } from "react-native";
import { IS_NARROW_SCREEN } from "../../../../foundation/platformConstants";
import { useTranslation } from "../../../../i18n/i18n";
import { useVoiceTooltipState } from "../../../../keyboard-engine/tips/voiceTooltipState";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";
import { useKeyboardColors } from "../../keyboardColors";
import { TextOnDark } from "../../shell/TextOnDark";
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
  const { textOnDark } = useKeyboardColors();
  const { disableHoldTipVisible } = useVoiceTooltipState();
  if (!useIsReadyToSpeak()) return null;
  const tap = disableHoldTipVisible ? "just_tap" : "tap";
  return (
    <TipBubble points="down" id="speak-tip" style={tipStyles.overButton}>
      <TextOnDark style={textStyle}>{t(`voice_dictation__speak_tip__${tap}`)}</TextOnDark>
      <KeyboardIcon name="microphone" width={20} height={20} color={textOnDark} />
      <TextOnDark style={textStyle}>{t("voice_dictation__speak_tip__to_speak")}</TextOnDark>
    </TipBubble>
  );
}

function FinishTip() {
  const { t } = useTranslation();
  const { textOnDark } = useKeyboardColors();
  return (
    <TipBubble points="down" id="speak-tip" style={tipStyles.atTop}>
      <TextOnDark style={textStyle}>{t("voice_dictation__speak_tip__tap_again")}</TextOnDark>
      <KeyboardIcon name="wave" width={20} height={20} color={textOnDark} />
      <TextOnDark style={textStyle}>{t("voice_dictation__speak_tip__to_finish")}</TextOnDark>
    </TipBubble>
  );
}

const styles = StyleSheet.create({ narrow: { fontSize: 12, lineHeight: 18 } });
const textStyle = [tipStyles.text, IS_NARROW_SCREEN && styles.narrow];
