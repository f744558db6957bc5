import background from "../../../../assets/images/login_background.png";
import { useTranslation } from "../../../../i18n/i18n";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { FullScreenBackground } from "../guide/FullScreenBackground";
import { OnboardingProvider } from "../guide/OnboardingProvider";
import { PermissionStepCtaButton } from "../guide/PermissionStepCtaButton";
import { finishUpgradeIntro } from "./finishUpgradeIntro";
import { UpgradeIntroContent } from "./UpgradeIntroContent";

/**
 * Screen that introduces version 1.0. Displayed once to users who finished the onboarding in an
 * earlier version.
 */
export function UpgradeIntroPage() {
  const { t } = useTranslation();
  return (
    <OnboardingProvider>
      <PageContainer className="bg-background-0">
        <FullScreenBackground source={background} />
        <UpgradeIntroContent />
        <PermissionStepCtaButton
          ctaButtonText={t("onboarding__upgrade_meet__button")}
          onCtaButtonPress={() => runWithErrorToast(finishUpgradeIntro())}
        />
      </PageContainer>
    </OnboardingProvider>
  );
}
