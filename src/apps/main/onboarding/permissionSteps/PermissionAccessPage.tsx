import { useEffect } from "react";
import { IS_IOS } from "../../../../foundation/platformConstants";
import { useAppSettingsState } from "../../../../foundation/settings/appSettingsState";
import { runBeside } from "../../../../foundation/tasks/runBeside";
import { onboardingAnalysisService } from "../../../../services/account/onboardingAnalysisService";
import { OnboardingStepViewedId } from "../../../../services/account/onboardingStepNames";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { navigationRef } from "../../shell/navigation/navigationRef";
import { OnboardingProvider } from "../guide/OnboardingProvider";
import { usePermissionInfoState } from "../permissions/permissionInfoState";
import { AllowFullAccessStep } from "./AllowFullAccessStep";
import { AllowMicrophoneStep } from "./AllowMicrophoneStep";
import { AllowPrivateStep } from "./AllowPrivateStep";
import { SetupKeyboardStep } from "./SetupKeyboardStep";

const STEPS = {
  private: { Step: AllowPrivateStep, id: OnboardingStepViewedId.PrivacyByDesign },
  microphone: { Step: AllowMicrophoneStep, id: OnboardingStepViewedId.AllowMicrophoneAccess },
  keyboard: { Step: SetupKeyboardStep, id: OnboardingStepViewedId.SetupTalvoranKeyboard },
  fullAccess: {
    Step: AllowFullAccessStep,
    id: IS_IOS ? OnboardingStepViewedId.AllowFullAccess : undefined,
  },
};

/** What Talvoran needs before it can listen, one thing at a time. */
export function PermissionAccessPage() {
  const missing = useFirstMissing();
  const { Step, id } = missing ? STEPS[missing] : {};
  useEffect(() => {
    if (id) runBeside(onboardingAnalysisService.sendOnboardingStepViewed(id));
  }, [id]);
  useEffect(() => {
    if (!missing) goOn();
  }, [missing]);
  return (
    <OnboardingProvider>
      <PageContainer className="bg-background-0">{Step && <Step />}</PageContainer>
    </OnboardingProvider>
  );
}

function useFirstMissing(): keyof typeof STEPS | undefined {
  const hasAllowPrivate = useAppSettingsState((settings) => settings.hasAllowPrivate);
  const phone = usePermissionInfoState();
  if (!hasAllowPrivate) return "private";
  if (!phone.microphoneEnabled) return "microphone";
  if (!phone.keyboardEnabled) return "keyboard";
  return phone.keyboardFullAccessEnabled ? undefined : "fullAccess";
}

function goOn(): void {
  const { hasFinishOnboarding } = useAppSettingsState.getState();
  const routes = [{ name: "Init" as const }, { name: "Onboarding" as const }];
  navigationRef.reset({ routes: hasFinishOnboarding ? routes.slice(0, 1) : routes });
}
