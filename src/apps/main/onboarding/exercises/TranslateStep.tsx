import { VoiceSessionModeEnum } from "../../../../foundation/native/stored/voiceEnums";
import { useTranslation } from "../../../../i18n/i18n";
import { TextInput } from "../../../../ui/controls/TextInput";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import type { SampleStepProps } from "./DictateStep";
import { Instruction } from "./Instruction";
import { KeyboardDictateIcon } from "./KeyPictures";
import { OnboardingStep, STEP_ICON_SIZE } from "./OnboardingStep";
import { OnboardingSampleKeyEnum, useOnboardingSampleText } from "./onboardingSample";
import { useMockApp } from "./useMockApp";
import { useOnboardingVoice, useSpokenSample } from "./useOnboardingVoice";

/** A message to somebody who speaks another language. */
export function TranslateStep({ onSuccess, onReset, ...frame }: SampleStepProps) {
  const { t } = useTranslation();
  const voice = useOnboardingVoice(VoiceSessionModeEnum.TRANSLATION);
  const sample = useSpokenSample(voice, { onSuccess, onReset });
  const templateText = useOnboardingSampleText(OnboardingSampleKeyEnum.TRANSLATE);
  useMockApp("WhatsApp", "net.whatsapp.WhatsApp");
  return (
    <OnboardingStep
      appIcon={<AppIconSet.WhatsAppIcon size={STEP_ICON_SIZE} />}
      appTitle="WhatsApp"
      descriptionText={
        <Instruction
          name="onboarding__translate_step__instruction"
          icon={<KeyboardDictateIcon />}
          read="onboarding__translate_step__description_part4"
        />
      }
      templateText={templateText}
      successText={t("onboarding__translate_step__success_text")}
      {...sample}
      renderInput={(input) => <TextInput {...input} numberOfLines={undefined} />}
      {...frame}
    />
  );
}
