import type { ReactNode } from "react";
import { View } from "react-native";
import defaultBackground from "../../../../assets/images/permission_allow_private_background.png";
import { useTranslation } from "../../../../i18n/i18n";
import { Text } from "../../../../ui/controls/Text";
import { TextOrView } from "../../../../ui/controls/TextOrView";
import { PageTitle } from "../../../../ui/page/PageTitle";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";
import { FullScreenBackground } from "../guide/FullScreenBackground";
import { useOnboardingContext } from "../guide/OnboardingProvider";
import { PermissionStepCtaButton } from "../guide/PermissionStepCtaButton";

interface Props {
  /** A string is displayed as a heading. An element is rendered unchanged. */
  title: ReactNode;
  description: ReactNode;
  backgroundSource?: number;
  onFinish(): void;
  children?: ReactNode;
}

/** Introduction to a group of exercises, such as dictation or translation. */
export function OnboardingStartNow(props: Props) {
  const { title, description, backgroundSource = defaultBackground, onFinish, children } = props;
  const { t } = useTranslation();
  const { descriptionTextClass } = useOnboardingContext();
  return (
    <View className="flex-1">
      <FullScreenBackground source={backgroundSource} />
      <View className="flex-1 items-center justify-center gap-4 px-6">
        {typeof title === "object" ? (
          title
        ) : (
          <PageTitle
            numberOfLines={2}
            adjustsFontSizeToFit
            className="text-center font-semibold text-h2 text-typography-primary leading-h2"
          >
            <Text className="text-typography-tertiary">{t("onboarding__start_now__now")}</Text>
            {title}
          </PageTitle>
        )}
        <TextOrView
          className={mergeClasses("text-center text-typography-tertiary", descriptionTextClass)}
        >
          {description}
        </TextOrView>
      </View>
      {children}
      <PermissionStepCtaButton
        ctaButtonText={t("onboarding__start_now__button")}
        onCtaButtonPress={onFinish}
      />
    </View>
  );
}
