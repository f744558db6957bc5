import background from "../../../../assets/images/login_background.png";
import { playImpact } from "../../../../foundation/playImpact";
import {
  appSettingsActions,
  useAppSettingsState,
} from "../../../../foundation/settings/appSettingsState";
import { useTranslation } from "../../../../i18n/i18n";
import { runAsked } from "../../../../ui/overlays/runAsked";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { navigationRef } from "../../shell/navigation/navigationRef";
import type { RootRoute } from "../../shell/navigation/RootStackParams";
import { FullScreenPicture } from "../guide/FullScreenPicture";
import { OnboardingProvider } from "../guide/OnboardingProvider";
import { PermissionStepCtaButton } from "../guide/PermissionStepCtaButton";
import { usePermissionInfoState } from "../permissions/permissionInfoState";
import { UpgradeIntroContent } from "./UpgradeIntroContent";

/** Once, for people who knew Talvoran before its new start. */
export function UpgradeIntroPage() {
  const { t } = useTranslation();
  return (
    <OnboardingProvider>
      <PageContainer className="bg-background-0">
        <FullScreenPicture source={background} />
        <UpgradeIntroContent />
        <PermissionStepCtaButton
          ctaButtonText={t("onboarding__upgrade_meet__button")}
          onCtaButtonPress={() => runAsked(explore())}
        />
      </PageContainer>
    </OnboardingProvider>
  );
}

async function explore(): Promise<void> {
  playImpact();
  await appSettingsActions.updateAppSettings({ shouldShowUpgradeIntro: false });
  const routes = ["Init", ...nextPages()].map((name) => ({ name: name as RootRoute }));
  navigationRef.reset({ index: routes.length - 1, routes });
}

/** Over the first page, which leads home. */
function nextPages(): RootRoute[] {
  const phone = usePermissionInfoState.getState();
  const settings = useAppSettingsState.getState();
  const hasPermissions =
    settings.hasAllowPrivate &&
    phone.keyboardEnabled &&
    phone.keyboardFullAccessEnabled &&
    phone.microphoneEnabled;
  if (!hasPermissions) return ["PermissionAccess"];
  return settings.hasFinishOnboarding && settings.completedOnboardingStep ? [] : ["Onboarding"];
}
