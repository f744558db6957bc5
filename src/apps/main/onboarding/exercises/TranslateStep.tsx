import { VoiceSessionModeEnum } from "../../../../foundation/native/stored/voiceEnums";
import { useTranslation } from "../../../../i18n/i18n";
import { TextInput } from "../../../../ui/controls/TextInput";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import type { ExerciseStepProps } from "./DictateStep";
import { KeyboardDictateIcon } from "./InlineKeyIcons";
import { Instruction } from "./Instruction";
import { OnboardingStep, STEP_ICON_SIZE } from "./OnboardingStep";
import { OnboardingSampleKeyEnum, useOnboardingSampleText } from "./onboardingSample";
import { useMockHostApp } from "./useMockHostApp";
import { useOnboardingVoice, useSampleCompletion } from "./useOnboardingVoice";

/** Exercise in which the user dictates a message in one language and gets the text in another. */
export function TranslateStep({ onSuccess, onReset, ...stepProps }: ExerciseStepProps) {
  const { t } = useTranslation();
  const voice = useOnboardingVoice(VoiceSessionModeEnum.TRANSLATION);
  const sampleProps = useSampleCompletion(voice, { onSuccess, onReset });
  const templateText = useOnboardingSampleText(OnboardingSampleKeyEnum.TRANSLATE);
  useMockHostApp("WhatsApp", "net.whatsapp.WhatsApp");
  return (
    <OnboardingStep
      appIcon={<AppIconSet.WhatsAppIcon size={STEP_ICON_SIZE} />}
      appTitle="WhatsApp"
      descriptionText={
        <Instruction
          textKey="onboarding__translate_step__instruction"
          icon={<KeyboardDictateIcon />}
          readAloudTextKey="onboarding__translate_step__description_part4"
        />
      }
      templateText={templateText}
      successText={t("onboarding__translate_step__success_text")}
      {...sampleProps}
      renderInput={(inputProps) => <TextInput {...inputProps} numberOfLines={undefined} />}
      {...stepProps}
    />
  );
}
