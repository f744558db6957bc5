import { useNavigation } from "@react-navigation/native";
import type { ReactNode } from "react";
import { BackHandler } from "react-native";
import { IS_ANDROID } from "../../../../foundation/platformConstants";
import { ErrorBoundary } from "../../../../ui/controls/ErrorBoundary";
import { GlobalActionSheet } from "../../../../ui/overlays/GlobalActionSheet";
import { BrokenPage } from "./BrokenPage";
import { useHoldBack } from "./useHoldBack";

/** Around every page of the root stack. */
export function RootPage({ children }: { children: ReactNode }) {
  const navigation = useNavigation();
  useHoldBack(() => {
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
  });
  return <ErrorBoundary fallback={<BrokenPage />}>{children}</ErrorBoundary>;
}
