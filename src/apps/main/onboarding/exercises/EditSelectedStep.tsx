import { useState } from "react";
import { VoiceSessionModeEnum } from "../../../../foundation/native/stored/voiceEnums";
import { IS_ANDROID, IS_LARGE_SCREEN } from "../../../../foundation/platformConstants";
import { playHapticFeedback } from "../../../../foundation/playHapticFeedback";
import { useTranslation } from "../../../../i18n/i18n";
import { TextInput } from "../../../../ui/controls/TextInput";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import type { ExerciseStepProps } from "./DictateStep";
import { KeyboardEditIcon } from "./InlineKeyIcons";
import { Instruction } from "./Instruction";
import { OnboardingStep, STEP_ICON_SIZE } from "./OnboardingStep";
import { OnboardingSampleKeyEnum, useOnboardingSampleText } from "./onboardingSample";
import { useMockHostApp } from "./useMockHostApp";
import { useOnboardingVoice, useSampleCompletion } from "./useOnboardingVoice";

interface Selection {
  start: number;
  end: number;
}

/** Exercise in which the user selects text and then edits it with a spoken instruction. */
export function EditSelectedStep(props: ExerciseStepProps) {
  const { onSuccess, onReset, onBack, onFinish, disableFinish, ...stepProps } = props;
  const { t } = useTranslation();
  /**
   * Selection that this component sets in the text field. Reset to undefined as soon as the text
   * field reports a selection, so that the user and the keyboard can change the selection.
   */
  const [selection, setSelection] = useState<Selection>();
  const [isSelected, setSelected] = useState(false);
  const voice = useOnboardingVoice(VoiceSessionModeEnum.COMMAND);
  const isSuccessVoice = voice.isSuccessVoice && isSelected;
  const sampleProps = useSampleCompletion({ ...voice, isSuccessVoice }, { onSuccess, onReset });
  const templateText = useOnboardingSampleText(OnboardingSampleKeyEnum.EDIT_SELECTED);
  useMockHostApp("Gmail", "com.google.Gmail");

  const selectAll = (content: string) => {
    if (!content) return;
    setSelection({ start: 0, end: content.length });
    setSelected(true);
    playHapticFeedback();
  };
  const clearSelection = () => {
    // Discard the result of an instruction that the user spoke for the previous selection.
    voice.resetVoice();
    setSelection(undefined);
    setSelected(false);
    playHapticFeedback();
  };
  return (
    <OnboardingStep
      {...(isSelected || sampleProps.isSuccess
        ? { descriptionText: <EditInstruction />, templateText, disableFinish }
        : {
            descriptionIcon: (
              <AppIconSet.SelectionIcon size={STEP_ICON_SIZE} className="text-accent-main" />
            ),
            descriptionText: t("onboarding__edit_selected__speak_to_edit"),
            finishText: t("onboarding__edit_selected__select_text_continue"),
            disableFinish: false,
          })}
      successText={t("onboarding__edit_selected__success_text")}
      {...sampleProps}
      // The sample sentence is short, so the text field fills the remaining space.
      contentClassName="flex-initial"
      inputContainerClassName="min-h-[100px] flex-1"
      renderInput={(inputProps) => (
        <TextInput
          {...inputProps}
          numberOfLines={undefined}
          selection={isSelected ? selection : getCaretAtEnd(inputProps.value)}
          onSelectionChange={({ nativeEvent }) => {
            const { start, end } = nativeEvent.selection;
            if (isSelected) setSelection(undefined);
            else if (end > start) setSelected(true);
          }}
        />
      )}
      {...stepProps}
      onBack={isSelected ? clearSelection : onBack}
      onFinish={(content) => {
        if (isSelected && disableFinish !== true) onFinish?.(content);
        else selectAll(content);
      }}
    />
  );
}

const getCaretAtEnd = (text = ""): Selection => ({ start: text.length, end: text.length });

const RTL_ICON_STYLE = {
  transform: [{ translateX: IS_LARGE_SCREEN ? -24 : -20 }, { translateY: IS_LARGE_SCREEN ? 7 : 5 }],
};

function EditInstruction() {
  const { i18n } = useTranslation();
  const isIconShifted = !IS_ANDROID && i18n.dir() === "rtl";
  return (
    <Instruction
      textKey="onboarding__edit_selected__instruction"
      icon={<KeyboardEditIcon style={isIconShifted && RTL_ICON_STYLE} />}
      readAloudTextKey="onboarding__edit_selected__description_part3"
    />
  );
}
