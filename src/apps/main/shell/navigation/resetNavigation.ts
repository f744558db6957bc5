import { navigationRef } from "./navigationRef";
import type { RootRouteName } from "./RootStackParams";

/**
 * Closes all pages and starts again at `Init`, which determines the next page. If `nextPage` is
 * given, it opens over `Init` at once.
 */
export function resetNavigation(nextPage?: RootRouteName): void {
  const pageNames: RootRouteName[] = nextPage ? ["Init", nextPage] : ["Init"];
  if (!navigationRef.isReady()) return;
  navigationRef.reset({ index: pageNames.length - 1, routes: pageNames.map((name) => ({ name })) });
}
