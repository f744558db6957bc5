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
import { mergeClasses } from "../../../../ui/theme/mergeClasses";
import { FullScreenPicture } from "../guide/FullScreenPicture";
import { useOnboardingContext } from "../guide/OnboardingProvider";
import { PermissionStepCtaButton } from "../guide/PermissionStepCtaButton";

const PROMISES = [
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

function chooseSpacing() {
  if (IS_NARROW_SCREEN) return { inside: 8, between: 12 };
  const spacing = IS_SMALL_SCREEN ? 20 : 24;
  return { inside: spacing, between: spacing };
}

const SPACING = chooseSpacing();
const ICON_SIZE = IS_LARGE_SCREEN ? 46 : 40;

/** What happens to the words that people speak. They go on when they agree. */
export function AllowPrivateStep() {
  const { t } = useTranslation();
  const look = useOnboardingContext();
  const agree = () =>
    runWithErrorToast(appSettingsActions.updateAppSettings({ hasAllowPrivate: true }));
  return (
    <View className="flex-1">
      <FullScreenPicture source={background} />
      <Text
        role="heading"
        className={mergeClasses(
          "p-6 font-bold text-2xl text-typography-primary leading-2xl",
          look.headerContainerClass,
          look.titleTextClass,
        )}
      >
        {t("permission_access__allow_private__title")}
      </Text>
      <View
        className={mergeClasses("flex-1 justify-center p-6", look.contentContainerClass)}
        style={{ gap: SPACING.between }}
      >
        {PROMISES.map(({ icon, title, description }) => (
          <PromiseCard key={title} icon={icon} title={t(title)} description={t(description)} />
        ))}
      </View>
      <PermissionStepCtaButton
        ctaButtonText={t("permission_access__allow_private__cta_button")}
        onCtaButtonPress={agree}
      />
    </View>
  );
}

function PromiseCard(props: { icon: AppIcon; title: string; description: string }) {
  const { icon: Icon, title, description } = props;
  return (
    <View
      className="flex-row items-center gap-4 rounded-2xl border border-background-0 bg-background-0/80"
      style={{ padding: SPACING.inside }}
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
