import { useNavigation } from "@react-navigation/native";
import { useTranslation } from "../../i18n/i18n";
import { Button } from "../controls/button/Button";
import { ButtonIcon } from "../controls/button/ButtonIcon";
import { AppIconSet } from "../icons/AppIconSet";

/** Button that calls `onPress` or, by default, returns to the previous page. */
export function PageHeaderBackButton({ onPress }: { onPress?(): void }) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  return (
    <Button
      variant="link"
      // Enlarge the hit area, because the button is narrow.
      hitSlop={{ top: 2, right: 16, bottom: 2, left: 16 }}
      className="h-full"
      testID="back"
      aria-label={t("survey__back")}
      onPress={() => (onPress ? onPress() : navigation.goBack())}
    >
      <ButtonIcon as={AppIconSet.ChevronLeftIcon} size={24} className="text-typography-primary" />
    </Button>
  );
}
