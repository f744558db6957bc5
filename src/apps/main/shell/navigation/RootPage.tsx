import { useNavigation } from "@react-navigation/native";
import { type ReactNode, useEffect, useState } from "react";
import { BackHandler } from "react-native";
import { IS_ANDROID } from "../../../../foundation/platformConstants";
import { ErrorBoundary } from "../../../../ui/controls/ErrorBoundary";
import { GlobalActionSheet } from "../../../../ui/overlays/GlobalActionSheet";
import { BrokenPage } from "./BrokenPage";
import { type BackGuard, BackGuardsContext } from "./usePreventBack";

const GOING_BACK = new Set(["GO_BACK", "POP", "POP_TO_TOP"]);

/** Around every page of the root stack. */
export function RootPage({ children }: { children: ReactNode }) {
  const navigation = useNavigation();
  const [holds] = useState(() => new Set<BackGuard>());
  useEffect(() => {
    const holdBack = () => {
      if ([...holds].findLast((hold) => hold())) return true;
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
      if (GOING_BACK.has(event.data.action.type) && holdBack()) event.preventDefault();
      // A sheet goes with the page that it is about.
      else GlobalActionSheet.close();
    });
  }, [navigation, holds]);
  return (
    <BackGuardsContext value={holds}>
      <ErrorBoundary fallback={<BrokenPage />}>{children}</ErrorBoundary>
    </BackGuardsContext>
  );
}
