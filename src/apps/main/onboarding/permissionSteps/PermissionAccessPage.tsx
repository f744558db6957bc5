import { useEffect } from "react";
import { IS_IOS } from "../../../../foundation/platformConstants";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { onboardingAnalysisService } from "../../../../services/account/reports/onboardingAnalysisService";
import { OnboardingStepViewedId } from "../../../../services/account/reports/onboardingStepNames";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { OnboardingProvider } from "../guide/OnboardingProvider";
import { AllowFullAccessStep } from "./AllowFullAccessStep";
import { AllowMicrophoneStep } from "./AllowMicrophoneStep";
import { AllowPrivateStep } from "./AllowPrivateStep";
import { SetupKeyboardStep } from "./SetupKeyboardStep";
import { useMissingPermission } from "./useMissingPermission";

const PERMISSION_STEPS = {
  private: { Step: AllowPrivateStep, id: OnboardingStepViewedId.PrivacyByDesign },
  microphone: { Step: AllowMicrophoneStep, id: OnboardingStepViewedId.AllowMicrophoneAccess },
  keyboard: { Step: SetupKeyboardStep, id: OnboardingStepViewedId.SetupTalvoranKeyboard },
  fullAccess: {
    Step: AllowFullAccessStep,
    id: IS_IOS ? OnboardingStepViewedId.AllowFullAccess : undefined,
  },
};

/** Guides the user through the missing permissions, one at a time. */
export function PermissionAccessPage() {
  const missingPermission = useMissingPermission();
  const { Step, id } = missingPermission ? PERMISSION_STEPS[missingPermission] : {};
  useEffect(() => {
    if (id) fireAndForget(onboardingAnalysisService.sendOnboardingStepViewed(id));
  }, [id]);
  return (
    <OnboardingProvider>
      <PageContainer className="bg-background-0">{Step && <Step />}</PageContainer>
    </OnboardingProvider>
  );
}
