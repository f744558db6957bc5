import { useEffect } from "react";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { resetNavigation } from "../../shell/navigation/resetNavigation";
import { OnboardingProvider } from "../guide/OnboardingProvider";
import { usePermissionInfoState } from "../permissions/permissionInfoState";
import { AllowWirelessData } from "./AllowWirelessData";

/** Screen that asks the user to allow network access. Closes once the app has it. */
export function NetworkAccessPage() {
  const isEnabled = usePermissionInfoState(({ networkEnabled }) => networkEnabled);
  useEffect(() => {
    if (isEnabled) resetNavigation();
  }, [isEnabled]);
  return (
    <OnboardingProvider>
      <PageContainer className="bg-background-0">
        <AllowWirelessData />
      </PageContainer>
    </OnboardingProvider>
  );
}
