import { useNavigation } from "@react-navigation/native";
import { runBeside } from "../../../../../foundation/tasks/runBeside";
import { userInfoService } from "../../../../../services/account/userInfoService";
import { onboardingActions } from "../../../onboarding/onboardingActions";
import { restartPages } from "../../../shell/navigation/restartPages";
import { DebugCard } from "../DebugCard";

async function resetOnboarding(): Promise<void> {
  await onboardingActions.resetOnboarding();
  await userInfoService.syncOnboardingStatus(false);
  restartPages();
}

export function OnboardingSectionCard() {
  const navigation = useNavigation();
  return (
    <DebugCard
      title="Onboarding"
      items={[
        { title: "Reset onboarding", onPress: () => runBeside(resetOnboarding()) },
        {
          title: "Interface language",
          onPress: () => navigation.navigate("InterfaceLanguage"),
        },
      ]}
    />
  );
}
