import { View } from "react-native";
import { IS_NARROW_SCREEN } from "../../../../foundation/platformConstants";
import { useTranslation } from "../../../../i18n/i18n";
import { Button } from "../../../../ui/controls/button/Button";
import { Text } from "../../../../ui/controls/Text";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";

export function EditButton({ isDone, onPress }: { isDone: boolean; onPress(): void }) {
  const { t } = useTranslation();
  return (
    <Button
      variant="link"
      hitSlop={10}
      aria-label={t(isDone ? "common__done" : "keyboard_settings__edit")}
      onPress={onPress}
    >
      {isDone ? (
        <View
          testID="done"
          className="h-10 w-10 items-center justify-center rounded-full bg-primary-main"
        >
          <AppIconSet.CheckIcon size={24} className="text-background-0" />
        </View>
      ) : (
        <Text
          className={mergeClasses(
            "text-md text-typography-primary leading-lg",
            IS_NARROW_SCREEN && "text-xs leading-sm",
          )}
        >
          {t("keyboard_settings__edit")}
        </Text>
      )}
    </Button>
  );
}
