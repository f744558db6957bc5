import type { ReactNode } from "react";
import { StatusBar } from "react-native";
import { ThemeProvider } from "../../../ui/theme/ThemeProvider";

/** The main app is light whatever the phone is, and begins under the clock. */
export function AppProvider({ children }: { children: ReactNode }) {
  return (
    <ThemeProvider mode="light">
      <StatusBar barStyle="dark-content" backgroundColor="transparent" translucent />
      {children}
    </ThemeProvider>
  );
}
