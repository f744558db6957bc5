import { useEffect, useRef } from "react";
import { Keyboard, ScrollView, View } from "react-native";
import { IS_NARROW_SCREEN } from "../../../../../foundation/platformConstants";
import { useTranslation } from "../../../../../i18n/i18n";
import { Text } from "../../../../../ui/controls/Text";
import { TextInput } from "../../../../../ui/controls/TextInput";
import { mergeClasses } from "../../../../../ui/theme/mergeClasses";

interface Props {
  reason: string;
  onChangeReason(reason: string): void;
}

/**
 * Explains what is deleted with the account, and asks for the reason. When the keyboard opens,
 * scrolls to the input field at the bottom.
 */
export function DeactivationDetails({ reason, onChangeReason }: Props) {
  const { t } = useTranslation();
  const scrollViewRef = useRef<ScrollView>(null);
  useEffect(() => {
    const subscription = Keyboard.addListener("keyboardDidShow", () =>
      requestAnimationFrame(() => scrollViewRef.current?.scrollToEnd()),
    );
    return () => subscription.remove();
  }, []);
  return (
    <ScrollView
      ref={scrollViewRef}
      className="shrink grow-0"
      contentContainerClassName="gap-3 px-6 py-4"
      keyboardShouldPersistTaps="handled"
    >
      <Text className="font-semibold text-error-main text-md leading-xl">
        {t("logout__deactivate__warning")}
      </Text>
      <Text className={TEXT_CLASSES}>{t("logout__deactivate__description")}</Text>
      <Text className={TEXT_CLASSES}>
        {t("logout__deactivate__item1")} {"\n"}
        {t("logout__deactivate__item2")}
      </Text>
      <Text className={TEXT_CLASSES}>{t("logout__deactivate__note")}</Text>
      <Text className={TEXT_CLASSES}>{t("logout__deactivate__confirmation")}</Text>
      <View className="h-px bg-outline-100" />
      <Text className="font-semibold text-md text-typography-primary leading-xl">
        {t("logout__deactivate__why_leave_title")}
      </Text>
      <TextInput
        className={mergeClasses(
          "h-11 rounded-xl bg-background-50 px-3 text-md text-typography-primary",
          IS_NARROW_SCREEN && "text-sm",
        )}
        placeholder={t("logout__deactivate__improve_placeholder")}
        value={reason}
        onChangeText={onChangeReason}
      />
    </ScrollView>
  );
}

const TEXT_CLASSES = "text-md text-typography-secondary leading-xl";
