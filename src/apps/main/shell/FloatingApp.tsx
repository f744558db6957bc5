import { initialWindowMetrics, SafeAreaProvider } from "react-native-safe-area-context";
import { ThemeProvider } from "../../../ui/theme/ThemeProvider";
import { SetupKeyboard } from "../onboarding/SetupKeyboard";

/** Root component of the transparent window that the main app shows on top of other apps. */
export function FloatingApp({ type }: { type?: string }) {
  return (
    <SafeAreaProvider initialMetrics={initialWindowMetrics}>
      <ThemeProvider mode="light">{type === "setup-keyboard" && <SetupKeyboard />}</ThemeProvider>
    </SafeAreaProvider>
  );
}
