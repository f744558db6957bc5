import { useEffect } from "react";
import { initialWindowMetrics, SafeAreaProvider } from "react-native-safe-area-context";
import { ErrorBoundary } from "../../../ui/controls/ErrorBoundary";
import { FeedbackHost } from "../../../ui/overlays/FeedbackHost";
import { ActionSheetHost } from "../../../ui/overlays/sheet/ActionSheetHost";
import { ToastHost } from "../../../ui/overlays/toasts/ToastHost";
import { AppProvider } from "./AppProvider";
import { Navigation } from "./navigation/Navigation";
import { resetUseInitURL } from "./routing/useAppRouting";
import { AppInit } from "./startup/AppInit";

export function MainApp() {
  useEffect(() => resetUseInitURL, []);
  return (
    <ErrorBoundary>
      <SafeAreaProvider initialMetrics={initialWindowMetrics}>
        <AppProvider>
          <ActionSheetHost />
          <ToastHost />
          <FeedbackHost />
          <Navigation>
            <AppInit />
          </Navigation>
        </AppProvider>
      </SafeAreaProvider>
    </ErrorBoundary>
  );
}
