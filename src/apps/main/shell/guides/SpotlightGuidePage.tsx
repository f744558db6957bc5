import { Image, View } from "react-native";
import guideImage from "../../../../assets/images/spotlight_guide.png";
import { useTranslation } from "../../../../i18n/i18n";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { PageTitle } from "../../../../ui/page/PageTitle";
import { HelpList } from "../../onboarding/guide/HelpList";
import { useResetNavigationOnBackground } from "./useResetNavigationOnBackground";

/**
 * Tells iOS users how to return to Spotlight search, because apps can't open Spotlight themselves.
 */
export function SpotlightGuidePage() {
  const { t } = useTranslation();
  useResetNavigationOnBackground();
  const steps = [
    {
      icon: <AppIconSet.HomeIndicatorIcon />,
      text: t("spotlight_guide__step1", { ELEMENT: t("spotlight_guide__home_indicator") }),
    },
    {
      icon: <AppIconSet.SpotlightIcon />,
      text: t("spotlight_guide__step2", { ELEMENT: t("spotlight_guide__spotlight") }),
    },
  ];
  return (
    <PageContainer className="bg-background-0">
      <View className="min-h-[41%] justify-center gap-8 px-6">
        <PageTitle className="text-center font-bold text-2xl text-typography-primary leading-2xl">
          {t("spotlight_guide__title")}
        </PageTitle>
        <HelpList data={steps} />
      </View>
      <Image source={guideImage} className="w-full flex-1" resizeMode="contain" />
    </PageContainer>
  );
}
