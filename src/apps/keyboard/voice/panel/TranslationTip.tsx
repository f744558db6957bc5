import { useTranslation } from "../../../../i18n/i18n";
import { useVoiceTooltipState } from "../../../../keyboard-engine/tips/voiceTooltipState";
import { Text } from "../../../../ui/controls/Text";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";
import { TIP_TEXT_COLOR, TipBubble } from "../TipBubble";
import { tipStyles } from "./tipStyles";
import { useIsReadyToSpeak } from "./useIsReadyToSpeak";

interface Props {
  /** Whether the tip is about the start or about the end of a translation. */
  type: "start" | "finish";
}

/** Teaches a newcomer that holding the button leads to the translation. */
export function TranslationTip({ type }: Props) {
  return type === "start" ? <StartTip /> : <FinishTip />;
}

function StartTip() {
  const { t } = useTranslation();
  const { disableTapTipVisible } = useVoiceTooltipState();
  if (!useIsReadyToSpeak()) return null;
  const hold = disableTapTipVisible ? "just_hold" : "press_and_hold";
  return (
    <TipBubble points="down" id="translation-tip" style={tipStyles.overButton}>
      <Text style={tipStyles.text}>{t(`voice_dictation__translation_tip__${hold}`)}</Text>
      <KeyboardIcon name="microphone" width={20} height={20} color={TIP_TEXT_COLOR} />
    </TipBubble>
  );
}

function FinishTip() {
  const { t } = useTranslation();
  return (
    <TipBubble points="up" id="translation-tip" style={tipStyles.atBottom}>
      <Text style={tipStyles.text}>{t("voice_dictation__speak_tip__tap_again")}</Text>
      <KeyboardIcon name="wave" width={20} height={20} color={TIP_TEXT_COLOR} />
      <Text style={tipStyles.text}>{t("voice_dictation__translation_tip__to_finish")}</Text>
    </TipBubble>
  );
}
