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
 * Wraps every page of the root stack: handles going back, and shows `ErrorPage` if the page fails
 * to render.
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
      // `Init` only determines the next page, so going back to it closes the app instead.
      if (routes[index - 1]?.name !== "Init") return false;
      BackHandler.exitApp();
      return true;
    };
    return navigation.addListener("beforeRemove", (event) => {
      // Only going back can be prevented. Otherwise, a user who has signed out could stay on a page
      // of their account.
      if (BACK_ACTION_TYPES.has(event.data.action.type) && handleBack()) event.preventDefault();
      // A sheet belongs to the page that has opened it, so it closes with that page.
      else GlobalActionSheet.close();
    });
  }, [navigation, guards]);
  return (
    <BackGuardsContext value={guards}>
      <ErrorBoundary fallback={<ErrorPage />}>{children}</ErrorBoundary>
    </BackGuardsContext>
  );
}
