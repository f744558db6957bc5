import { navigationRef } from "../navigation/navigationRef";

/** The first page decides anew where to go. */
export function restartPages(): void {
  if (navigationRef.isReady()) navigationRef.reset({ index: 0, routes: [{ name: "Init" }] });
}
