import { useState } from "react";
import { View } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import type { VoiceHistoryModel } from "../../../../services/history/VoiceHistoryModel";
import { Text } from "../../../../ui/controls/Text";
import { TextInput } from "../../../../ui/controls/TextInput";
import { Touchable } from "../../../../ui/controls/Touchable";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { GlobalActionSheet } from "../../../../ui/overlays/GlobalActionSheet";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";
import { getHistoryItemStatus } from "../history/getHistoryItemStatus";

interface Props {
  row: VoiceHistoryModel;
  text: string;
  setText(text: string): void;
}

const FIELD_HEIGHT = 200;

/** Displays the dictation that the feedback is about, and a text field for the feedback. */
export function FeedbackField({ row, text, setText }: Props) {
  const { t } = useTranslation();
  const { message } = getHistoryItemStatus(false, row);
  const [isFocused, setFocused] = useState(true);
  const showExplanation = () =>
    GlobalActionSheet.showTitle({ title: t("feedback__info__transcript_description") });
  return (
    <View
      className={mergeClasses(
        "shrink gap-2 rounded-2xl border-2 border-transparent bg-background-50 p-3",
        isFocused && "border-outline-main",
      )}
      style={{ height: FIELD_HEIGHT }}
    >
      <Touchable
        hitSlop={{ top: 16, right: 16, bottom: 16, left: 12 }}
        className="flex-row items-center gap-1 self-start"
        onPress={showExplanation}
      >
        <Text className="shrink text-sm text-typography-tertiary leading-sm">
          {t("feedback__transcript__title")}
        </Text>
        <AppIconSet.InfoIcon size={14} className="text-typography-tertiary" />
      </Touchable>
      <View className="border-outline-200 border-l-2 pl-2">
        <Text numberOfLines={2} className="text-sm text-typography-secondary leading-md">
          {row.trimmedText || (message && t(message))}
        </Text>
      </View>
      <TextInput
        autoFocus
        multiline
        numberOfLines={5}
        textAlignVertical="top"
        className="min-h-0 shrink grow text-md text-typography-primary leading-xl"
        placeholder={t("feedback__input__placeholder")}
        value={text}
        onChangeText={setText}
        onFocus={() => setFocused(true)}
        onBlur={() => setFocused(false)}
      />
    </View>
  );
}
