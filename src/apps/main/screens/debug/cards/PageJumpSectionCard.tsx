import { useNavigation } from "@react-navigation/native";
import { appSettingsActions } from "../../../../../foundation/settings/appSettingsState";
import { fireAndForget } from "../../../../../foundation/tasks/fireAndForget";
import { ONBOARDING_STEP_MAP } from "../../../../../keyboard-engine/onboardingSteps";
import { DebugCard } from "../DebugCard";

export function PageJumpSectionCard() {
  const navigation = useNavigation();
  const openOnboardingFinish = async () => {
    await appSettingsActions.updateAppSettings({
      currentOnboardingStep: ONBOARDING_STEP_MAP.FINISH,
      completedOnboardingStep: ONBOARDING_STEP_MAP.TRANSLATE,
      hasFinishOnboarding: false,
    });
    navigation.reset({ index: 1, routes: [{ name: "Init" }, { name: "Onboarding" }] });
  };
  return (
    <DebugCard
      title="Page jump"
      items={[
        { title: "Onboarding finish", onPress: () => fireAndForget(openOnboardingFinish()) },
        { title: "Survey", onPress: () => navigation.navigate("Survey") },
      ]}
    />
  );
}
