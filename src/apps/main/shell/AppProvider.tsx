import type { ReactNode } from "react";
import { StatusBar } from "react-native";
import { ThemeProvider } from "../../../ui/theme/ThemeProvider";

/** Applies the main app's light theme, and lets the app draw behind the status bar. */
export function AppProvider({ children }: { children: ReactNode }) {
  return (
    <ThemeProvider mode="light">
      <StatusBar barStyle="dark-content" backgroundColor="transparent" translucent />
      {children}
    </ThemeProvider>
  );
}
