import { initialWindowMetrics, SafeAreaProvider } from "react-native-safe-area-context";
import { ThemeProvider } from "../../../ui/theme/ThemeProvider";
import { SetupKeyboard } from "../onboarding/SetupKeyboard";

/** What the main app shows in a transparent window over other apps. */
export function FloatingApp({ type }: { type?: string }) {
  return (
    <SafeAreaProvider initialMetrics={initialWindowMetrics}>
      <ThemeProvider mode="light">{type === "setup-keyboard" && <SetupKeyboard />}</ThemeProvider>
    </SafeAreaProvider>
  );
}
