import { View } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import { Text } from "../../../../ui/controls/Text";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { PermissionStepCtaButton } from "../guide/PermissionStepCtaButton";

/**
 * Content of the sheet that opens if the user returns from the settings without having enabled the
 * keyboard.
 */
export function SetupIncompleteSheet({ onPress }: { onPress(): void }) {
  const { t } = useTranslation();
  return (
    <View className="items-center gap-4 pt-2">
      <AppIconSet.InfoIcon size={48} className="text-accent-main" />
      <Text role="heading" className="font-bold text-typography-primary text-xl leading-xl">
        {t("permission_access__android_setup_keyboard__setup_incomplete")}
      </Text>
      <Text className="text-center text-md text-typography-secondary leading-xl">
        {t("permission_access__android_setup_keyboard__incomplete_description")}
      </Text>
      <PermissionStepCtaButton
        containerClassName="w-full p-0 pt-2"
        ctaButtonText={t("permission_access__android_setup_keyboard__cta_button")}
        onCtaButtonPress={onPress}
      />
    </View>
  );
}
