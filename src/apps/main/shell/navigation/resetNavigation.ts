import { navigationRef } from "./navigationRef";
import type { RootRouteName } from "./RootStackParams";

/** The first page decides anew where to go, unless another one opens over it. */
export function resetNavigation(nextPage?: RootRouteName): void {
  const pageNames: RootRouteName[] = nextPage ? ["Init", nextPage] : ["Init"];
  if (!navigationRef.isReady()) return;
  navigationRef.reset({ index: pageNames.length - 1, routes: pageNames.map((name) => ({ name })) });
}
