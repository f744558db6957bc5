import { VoiceSessionModeEnum } from "../../../../foundation/native/stored/voiceEnums";
import { useTranslation } from "../../../../i18n/i18n";
import { Text } from "../../../../ui/controls/Text";
import { TextInput } from "../../../../ui/controls/TextInput";
import type { SampleStepProps } from "./DictateStep";
import { Highlight, Instruction } from "./Instruction";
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
          parts={[
            <Text key="tap">
              {t("onboarding__edit_dictation__description_part1")} <KeyboardEditIcon />
            </Text>,
            <Highlight key="read">{t("onboarding__edit_dictation__description_part2")}</Highlight>,
            t("onboarding__edit_dictation__description_part3"),
          ]}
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
