import { useNavigation } from "@react-navigation/native";
import { type ReactNode, useEffect, useState } from "react";
import { BackHandler } from "react-native";
import { IS_ANDROID } from "../../../../foundation/platformConstants";
import { ErrorBoundary } from "../../../../ui/controls/ErrorBoundary";
import { GlobalActionSheet } from "../../../../ui/overlays/GlobalActionSheet";
import { ErrorPage } from "./ErrorPage";
import { type BackGuard, BackGuardsContext } from "./usePreventBack";

const BACK_ACTION_TYPES = new Set(["GO_BACK", "POP", "POP_TO_TOP"]);

/**
 * Wraps each screen of the root stack. Handles back navigation, and shows `ErrorPage` if the screen
 * fails to render.
 */
export function RootPageLayout({ children }: { children: ReactNode }) {
  const navigation = useNavigation();
  const [guards] = useState(() => new Set<BackGuard>());
  useEffect(() => {
    const handleBack = () => {
      if ([...guards].findLast((guard) => guard())) return true;
      if (!IS_ANDROID) return false;
      if (GlobalActionSheet.getState()?.isOpen) {
        GlobalActionSheet.close();
        return true;
      }
      const { routes, index } = navigation.getState() ?? { routes: [], index: 0 };
      // `Init` only decides which screen to open, so close the app instead of going back to it.
      if (routes[index - 1]?.name !== "Init") return false;
      BackHandler.exitApp();
      return true;
    };
    return navigation.addListener("beforeRemove", (event) => {
      // Block only back navigation. Other removals, such as the reset after sign-out, must go
      // through.
      if (BACK_ACTION_TYPES.has(event.data.action.type) && handleBack()) event.preventDefault();
      // Close the action sheet together with the screen that opened it.
      else GlobalActionSheet.close();
    });
  }, [navigation, guards]);
  return (
    <BackGuardsContext value={guards}>
      <ErrorBoundary fallback={<ErrorPage />}>{children}</ErrorBoundary>
    </BackGuardsContext>
  );
}
