import { View } from "react-native";
import { DeviceInfoModule } from "../../../../foundation/native/DeviceInfoModule";
import { IS_NARROW_SCREEN } from "../../../../foundation/platformConstants";
import { useTranslation } from "../../../../i18n/i18n";
import { Text } from "../../../../ui/controls/Text";
import { PageTitle } from "../../../../ui/page/PageTitle";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";
import { useOnboardingContext } from "../guide/OnboardingProvider";

const { appVersion } = DeviceInfoModule.getConstants();
/**
 * Version number that the intro displays. It is "1.0.0" in all 1.x versions, because the intro
 * presents that release.
 */
const DISPLAYED_VERSION = appVersion.startsWith("1.") ? "1.0.0" : appVersion;

export function UpgradeIntroContent() {
  const { t } = useTranslation();
  const { descriptionTextClass } = useOnboardingContext();
  return (
    <View className="flex-1 items-center justify-center px-6">
      <PageTitle
        numberOfLines={2}
        adjustsFontSizeToFit
        className={mergeClasses(
          "text-center font-semibold text-h2 text-typography-primary leading-h2",
          IS_NARROW_SCREEN && "text-h3 leading-h3",
        )}
      >
        {t("onboarding__upgrade_meet__title")}
      </PageTitle>
      <Text
        className="text-center font-bold text-[88px] text-typography-primary leading-[96px]"
        numberOfLines={1}
        adjustsFontSizeToFit
      >
        {DISPLAYED_VERSION}
      </Text>
      <Text className={mergeClasses("text-center text-typography-secondary", descriptionTextClass)}>
        {t("onboarding__upgrade_meet__description_part1")}
        {"\n"}
        <Text className="font-semibold text-typography-primary">
          {t("onboarding__upgrade_meet__description_part2")}
        </Text>
      </Text>
    </View>
  );
}
