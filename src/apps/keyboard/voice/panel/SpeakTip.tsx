import { StyleSheet } from "react-native";
import { IS_NARROW_SCREEN } from "../../../../foundation/platformConstants";
import { useTranslation } from "../../../../i18n/i18n";
import { useVoiceTooltipState } from "../../../../keyboard-engine/tips/voiceTooltipState";
import { Text } from "../../../../ui/controls/Text";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";
import { TIP_TEXT_COLOR, TipBubble } from "../TipBubble";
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
  const tap = disableHoldTipVisible ? "just_tap" : "tap";
  return (
    <TipBubble points="down" id="speak-tip" style={tipStyles.overButton}>
      <Text style={textStyle}>{t(`voice_dictation__speak_tip__${tap}`)}</Text>
      <KeyboardIcon name="microphone" width={20} height={20} color={TIP_TEXT_COLOR} />
      <Text style={textStyle}>{t("voice_dictation__speak_tip__to_speak")}</Text>
    </TipBubble>
  );
}

function FinishTip() {
  const { t } = useTranslation();
  return (
    <TipBubble points="down" id="speak-tip" style={tipStyles.atTop}>
      <Text style={textStyle}>{t("voice_dictation__speak_tip__tap_again")}</Text>
      <KeyboardIcon name="wave" width={20} height={20} color={TIP_TEXT_COLOR} />
      <Text style={textStyle}>{t("voice_dictation__speak_tip__to_finish")}</Text>
    </TipBubble>
  );
}

const styles = StyleSheet.create({ narrow: { fontSize: 12, lineHeight: 18 } });
const textStyle = [tipStyles.text, IS_NARROW_SCREEN && styles.narrow];
