import { View } from "react-native";
import background from "../../../../assets/images/permission_allow_private_background.png";
import {
  IS_LARGE_SCREEN,
  IS_NARROW_SCREEN,
  IS_SMALL_SCREEN,
} from "../../../../foundation/platformConstants";
import { appSettingsActions } from "../../../../foundation/settings/appSettingsState";
import { useTranslation } from "../../../../i18n/i18n";
import { Text } from "../../../../ui/controls/Text";
import { type AppIcon, AppIconSet } from "../../../../ui/icons/AppIconSet";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";
import { PageTitle } from "../../../../ui/page/PageTitle";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";
import { FullScreenBackground } from "../guide/FullScreenBackground";
import { useOnboardingContext } from "../guide/OnboardingProvider";
import { PermissionStepCtaButton } from "../guide/PermissionStepCtaButton";

const PRIVACY_PROMISES = [
  {
    icon: AppIconSet.LockIcon,
    title: "permission_access__allow_private__item1_title",
    description: "permission_access__allow_private__item1_description",
  },
  {
    icon: AppIconSet.ForbiddenIcon,
    title: "permission_access__allow_private__item2_title",
    description: "permission_access__allow_private__item2_description",
  },
  {
    icon: AppIconSet.MobileIcon,
    title: "permission_access__allow_private__item3_title",
    description: "permission_access__allow_private__item3_description",
  },
];

function getCardSpacing() {
  if (IS_NARROW_SCREEN) return { padding: 8, gap: 12 };
  const spacing = IS_SMALL_SCREEN ? 20 : 24;
  return { padding: spacing, gap: spacing };
}

const CARD_SPACING = getCardSpacing();
const ICON_SIZE = IS_LARGE_SCREEN ? 46 : 40;

/** Explains how Talvoran protects the user's dictations. The user has to agree to continue. */
export function AllowPrivateStep() {
  const { t } = useTranslation();
  const classNames = useOnboardingContext();
  const acceptPrivacyTerms = () =>
    runWithErrorToast(appSettingsActions.updateAppSettings({ hasAllowPrivate: true }));
  return (
    <View className="flex-1">
      <FullScreenBackground source={background} />
      <PageTitle
        className={mergeClasses(
          "p-6 font-bold text-2xl text-typography-primary leading-2xl",
          classNames.headerContainerClass,
          classNames.titleTextClass,
        )}
      >
        {t("permission_access__allow_private__title")}
      </PageTitle>
      <View
        className={mergeClasses("flex-1 justify-center p-6", classNames.contentContainerClass)}
        style={{ gap: CARD_SPACING.gap }}
      >
        {PRIVACY_PROMISES.map(({ icon, title, description }) => (
          <PrivacyCard key={title} icon={icon} title={t(title)} description={t(description)} />
        ))}
      </View>
      <PermissionStepCtaButton
        ctaButtonText={t("permission_access__allow_private__cta_button")}
        onCtaButtonPress={acceptPrivacyTerms}
      />
    </View>
  );
}

function PrivacyCard(props: { icon: AppIcon; title: string; description: string }) {
  const { icon: Icon, title, description } = props;
  return (
    <View
      className="flex-row items-center gap-4 rounded-2xl border border-background-0 bg-background-0/80"
      style={{ padding: CARD_SPACING.padding }}
    >
      <Icon size={ICON_SIZE} className="text-accent-main" />
      <View className="shrink gap-1.5">
        <Text
          className={mergeClasses(
            "font-bold text-accent-main text-md leading-lg",
            IS_LARGE_SCREEN && "text-xl leading-2xl",
            IS_NARROW_SCREEN && "leading-md",
          )}
        >
          {title}
        </Text>
        <Text
          className={mergeClasses(
            "text-sm text-typography-tertiary leading-md",
            IS_LARGE_SCREEN && "text-lg leading-[26px]",
            IS_NARROW_SCREEN && "leading-sm",
          )}
        >
          {description}
        </Text>
      </View>
    </View>
  );
}
