import { useNavigation } from "@react-navigation/native";
import { fireAndForget } from "../../../../../foundation/tasks/fireAndForget";
import { userInfoService } from "../../../../../services/account/userInfoService";
import { onboardingActions } from "../../../onboarding/onboardingActions";
import { resetNavigation } from "../../../shell/navigation/resetNavigation";
import { DebugCard } from "../DebugCard";

async function resetOnboarding(): Promise<void> {
  await onboardingActions.resetOnboarding();
  await userInfoService.syncOnboardingStatus(false);
  resetNavigation();
}

export function OnboardingSectionCard() {
  const navigation = useNavigation();
  return (
    <DebugCard
      title="Onboarding"
      items={[
        { title: "Reset onboarding", onPress: () => fireAndForget(resetOnboarding()) },
        {
          title: "Interface language",
          onPress: () => navigation.navigate("InterfaceLanguage"),
        },
      ]}
    />
  );
}
