import { navigationRef } from "./navigationRef";
import type { RootRoute } from "./RootStackParams";

/** The first page decides anew where to go, unless another one opens over it. */
export function resetNavigation(next?: RootRoute): void {
  const names: RootRoute[] = next ? ["Init", next] : ["Init"];
  if (!navigationRef.isReady()) return;
  navigationRef.reset({ index: names.length - 1, routes: names.map((name) => ({ name })) });
}
