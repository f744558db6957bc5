import { useTranslation } from "../../../../i18n/i18n";
import { useVoiceTooltipState } from "../../../../keyboard-engine/tips/voiceTooltipState";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";
import { useKeyboardColors } from "../../keyboardColors";
import { TextOnDark } from "../../shell/TextOnDark";
import { TipBubble } from "../TipBubble";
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
  const { textOnDark } = useKeyboardColors();
  const { disableTapTipVisible } = useVoiceTooltipState();
  if (!useIsReadyToSpeak()) return null;
  const hold = disableTapTipVisible ? "just_hold" : "press_and_hold";
  return (
    <TipBubble points="down" id="translation-tip" style={tipStyles.overButton}>
      <TextOnDark style={tipStyles.text}>
        {t(`voice_dictation__translation_tip__${hold}`)}
      </TextOnDark>
      <KeyboardIcon name="microphone" width={20} height={20} color={textOnDark} />
    </TipBubble>
  );
}

function FinishTip() {
  const { t } = useTranslation();
  const { textOnDark } = useKeyboardColors();
  return (
    <TipBubble points="up" id="translation-tip" style={tipStyles.atBottom}>
      <TextOnDark style={tipStyles.text}>{t("voice_dictation__speak_tip__tap_again")}</TextOnDark>
      <KeyboardIcon name="wave" width={20} height={20} color={textOnDark} />
      <TextOnDark style={tipStyles.text}>
        {t("voice_dictation__translation_tip__to_finish")}
      </TextOnDark>
    </TipBubble>
  );
}
