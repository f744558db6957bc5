import background from "../../../../assets/images/login_background.png";
import { useTranslation } from "../../../../i18n/i18n";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { FullScreenBackground } from "../guide/FullScreenBackground";
import { OnboardingProvider } from "../guide/OnboardingProvider";
import { PermissionStepCtaButton } from "../guide/PermissionStepCtaButton";
import { finishUpgradeIntro } from "./finishUpgradeIntro";
import { UpgradeIntroContent } from "./UpgradeIntroContent";

/** Introduces version 1.0 once to users who have finished the onboarding of an earlier version. */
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
