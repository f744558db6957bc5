import { useTranslation } from "../../../../i18n/i18n";
import { useVoiceTooltipState } from "../../../../keyboard-engine/tips/voiceTooltipState";
import { TextWithIcon } from "../../shell/TextWithIcon";
import { TipBubble } from "../TipBubble";
import { tipStyles } from "./tipStyles";
import { useCanShowStartTips } from "./useCanShowStartTips";

interface Props {
  /** Whether the tip explains how to start or how to finish a translation. */
  type: "start" | "finish";
}

/** Tip for new users about translation. To start one, the user must hold the voice button. */
export function TranslationTip({ type }: Props) {
  return type === "start" ? <StartTip /> : <FinishTip />;
}

function StartTip() {
  const { t } = useTranslation();
  const { disableTapTipVisible } = useVoiceTooltipState();
  if (!useCanShowStartTips()) return null;
  const textVariant = disableTapTipVisible ? "start_after_tap" : "start";
  return (
    <TipBubble pointerDirection="down" id="translation-tip" style={tipStyles.overButton}>
      <TextWithIcon
        text={t(`voice_dictation__translation_tip__${textVariant}`)}
        iconName="microphone"
        style={tipStyles.text}
      />
    </TipBubble>
  );
}

function FinishTip() {
  const { t } = useTranslation();
  return (
    <TipBubble pointerDirection="up" id="translation-tip" style={tipStyles.atBottom}>
      <TextWithIcon
        text={t("voice_dictation__translation_tip__finish")}
        iconName="wave"
        style={tipStyles.text}
      />
    </TipBubble>
  );
}
