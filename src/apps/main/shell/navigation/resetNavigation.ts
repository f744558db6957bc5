import { navigationRef } from "./navigationRef";
import type { RootRouteName } from "./RootStackParams";

/**
 * Closes all screens and reopens `Init`, where the app decides which screen to open next. If
 * `nextPage` is given, opens it on top of `Init` immediately.
 */
export function resetNavigation(nextPage?: RootRouteName): void {
  const pageNames: RootRouteName[] = nextPage ? ["Init", nextPage] : ["Init"];
  if (!navigationRef.isReady()) return;
  navigationRef.reset({ index: pageNames.length - 1, routes: pageNames.map((name) => ({ name })) });
}
