import { VoiceSessionModeEnum } from "../../../../foundation/native/stored/voiceEnums";
import { useTranslation } from "../../../../i18n/i18n";
import { TextInput } from "../../../../ui/controls/TextInput";
import type { ExerciseStepProps } from "./DictateStep";
import { KeyboardEditIcon } from "./InlineKeyIcons";
import { Instruction } from "./Instruction";
import { OnboardingStep } from "./OnboardingStep";
import { ONBOARDING_SAMPLE_DEFAULTS, OnboardingSampleKeyEnum } from "./onboardingSample";
import { useMockHostApp } from "./useMockHostApp";
import { useOnboardingVoice, useSampleCompletion } from "./useOnboardingVoice";

/**
 * Exercise in which the user edits dictated text with a spoken instruction. The keyboard treats the
 * sample text as the user's last dictation.
 */
export function EditDictationStep({ onSuccess, onReset, ...stepProps }: ExerciseStepProps) {
  const { t } = useTranslation();
  const voice = useOnboardingVoice(VoiceSessionModeEnum.COMMAND);
  const sampleProps = useSampleCompletion(voice, { onSuccess, onReset });
  useMockHostApp("Gmail", "com.google.Gmail");
  return (
    <OnboardingStep
      descriptionText={
        <Instruction
          textKey="onboarding__edit_dictation__instruction"
          icon={<KeyboardEditIcon />}
          readAloudTextKey="onboarding__edit_dictation__description_part2"
        />
      }
      templateText={ONBOARDING_SAMPLE_DEFAULTS[OnboardingSampleKeyEnum.EDIT_SELECTED]}
      successText={t("onboarding__edit_dictation__success_text")}
      {...sampleProps}
      // The sample sentence is short, so the text field fills the remaining space.
      contentClassName="flex-initial"
      inputContainerClassName="min-h-[100px] flex-1"
      renderInput={(inputProps) => <TextInput {...inputProps} numberOfLines={undefined} />}
      {...stepProps}
    />
  );
}
