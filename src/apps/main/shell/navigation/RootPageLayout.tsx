import { useNavigation } from "@react-navigation/native";
import { type ReactNode, useEffect, useState } from "react";
import { BackHandler } from "react-native";
import { IS_ANDROID } from "../../../../foundation/platformConstants";
import { ErrorBoundary } from "../../../../ui/controls/ErrorBoundary";
import { GlobalActionSheet } from "../../../../ui/overlays/GlobalActionSheet";
import { ErrorPage } from "./ErrorPage";
import { type BackGuard, BackGuardsContext } from "./usePreventBack";

const BACK_ACTION_TYPES = new Set(["GO_BACK", "POP", "POP_TO_TOP"]);

/** Around every page of the root stack. */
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
      // That page only decides where to go.
      if (routes[index - 1]?.name !== "Init") return false;
      BackHandler.exitApp();
      return true;
    };
    return navigation.addListener("beforeRemove", (event) => {
      // Nothing holds up a reset or a way to another page, or somebody who has
      // signed out would stay on a page of the account that is gone.
      if (BACK_ACTION_TYPES.has(event.data.action.type) && handleBack()) event.preventDefault();
      // A sheet goes with the page that it is about.
      else GlobalActionSheet.close();
    });
  }, [navigation, guards]);
  return (
    <BackGuardsContext value={guards}>
      <ErrorBoundary fallback={<ErrorPage />}>{children}</ErrorBoundary>
    </BackGuardsContext>
  );
}
