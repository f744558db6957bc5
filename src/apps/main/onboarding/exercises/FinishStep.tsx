import { Image, View } from "react-native";
import background from "../../../../assets/images/onboarding_finish_background.png";
import dictateImage from "../../../../assets/images/onboarding_finish_dictate_background.png";
import editImage from "../../../../assets/images/onboarding_finish_edit_background.png";
import translateImage from "../../../../assets/images/onboarding_finish_translate_background.png";
import { IS_NARROW_SCREEN } from "../../../../foundation/platformConstants";
import { useTranslation } from "../../../../i18n/i18n";
import { AutoShrinkText } from "../../../../ui/controls/AutoShrinkText";
import { Text } from "../../../../ui/controls/Text";
import { PageTitle } from "../../../../ui/page/PageTitle";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";
import { FullScreenBackground } from "../guide/FullScreenBackground";
import { PermissionStepCtaButton } from "../guide/PermissionStepCtaButton";
import { STEP_PADDING_CLASS } from "./OnboardingStep";

const CARD_HEIGHT = IS_NARROW_SCREEN ? 150 : 180;
const TITLE_TO_CARDS_GAP = IS_NARROW_SCREEN ? 24 : 48;

/** Last onboarding step: an overview of the keyboard's features. */
export function FinishStep({ onFinish }: { onFinish(): void }) {
  const { t } = useTranslation();
  return (
    <View className="flex-1">
      <FullScreenBackground source={background} />
      <View
        className={mergeClasses("flex-1 justify-center", STEP_PADDING_CLASS)}
        style={{ gap: TITLE_TO_CARDS_GAP }}
      >
        <PageTitle className="text-center font-semibold text-h3 text-typography-primary leading-h3">
          {t("onboarding__finish__title_part1")}
          <Text className="text-typography-tertiary">{t("onboarding__finish__title_part2")}</Text>
        </PageTitle>
        <View className="gap-4">
          <View className="flex-row">
            <FeatureCard title={t("onboarding__finish__dictate__title")} image={dictateImage} />
          </View>
          <View className="flex-row gap-4">
            <FeatureCard title={t("onboarding__finish__translate__title")} image={translateImage} />
            <FeatureCard title={t("onboarding__finish__edit__title")} image={editImage} />
          </View>
        </View>
      </View>
      <PermissionStepCtaButton
        ctaButtonText={t("onboarding__finish__button")}
        onCtaButtonPress={onFinish}
      />
    </View>
  );
}

function FeatureCard({ title, image }: { title: string; image: number }) {
  return (
    <View
      className="flex-1 overflow-hidden rounded-[28px] bg-background-0"
      style={{ height: CARD_HEIGHT }}
    >
      <Image source={image} resizeMode="cover" className="absolute inset-0 h-full w-full" />
      <AutoShrinkText className="mx-1 mt-4 text-center font-bold text-h6 text-typography-primary leading-h6">
        {title}
      </AutoShrinkText>
    </View>
  );
}
