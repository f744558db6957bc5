import { VoiceSessionModeEnum } from "../../../../foundation/native/stored/voiceEnums";
import { useTranslation } from "../../../../i18n/i18n";
import { TextInput } from "../../../../ui/controls/TextInput";
import type { SampleStepProps } from "./DictateStep";
import { Instruction } from "./Instruction";
import { KeyboardEditIcon } from "./KeyPictures";
import { OnboardingStep } from "./OnboardingStep";
import { ONBOARDING_SAMPLE_DEFAULTS, OnboardingSampleKeyEnum } from "./onboardingSample";
import { useMockApp } from "./useMockApp";
import { useOnboardingVoice, useSpokenSample } from "./useOnboardingVoice";

/** Changes a letter by voice. The keyboard takes it for what it has just written. */
export function EditDictationStep({ onSuccess, onReset, ...frame }: SampleStepProps) {
  const { t } = useTranslation();
  const voice = useOnboardingVoice(VoiceSessionModeEnum.COMMAND);
  const sample = useSpokenSample(voice, { onSuccess, onReset });
  useMockApp("Gmail", "com.google.Gmail");
  return (
    <OnboardingStep
      descriptionText={
        <Instruction
          name="onboarding__edit_dictation__instruction"
          icon={<KeyboardEditIcon />}
          read="onboarding__edit_dictation__description_part2"
        />
      }
      templateText={ONBOARDING_SAMPLE_DEFAULTS[OnboardingSampleKeyEnum.EDIT_SELECTED]}
      successText={t("onboarding__edit_dictation__success_text")}
      {...sample}
      // The letter gets the room that the sentence leaves.
      contentClassName="flex-initial"
      inputContainerClassName="min-h-[100px] flex-1"
      renderInput={(input) => <TextInput {...input} numberOfLines={undefined} />}
      {...frame}
    />
  );
}
