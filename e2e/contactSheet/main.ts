import { navigationRef } from "../../src/apps/main/shell/navigation/navigationRef";
import { rootRoutes } from "../../src/apps/main/shell/navigation/rootRoutes";
import { GlobalActionSheet } from "../../src/ui/overlays/GlobalActionSheet";
import { GlobalFeedback } from "../../src/ui/overlays/GlobalFeedback";
import { ContactSheet } from "./ContactSheet";
import { OverlayPage } from "./OverlayPage";

// The main app, with two pages of the tests' own in the places of others.
rootRoutes.Debug.component = ContactSheet;
rootRoutes.Settings.component = OverlayPage;

const app = { navigationRef, GlobalActionSheet, GlobalFeedback };

declare global {
  interface Window {
    app: typeof app;
  }
}
window.app = app;

await import("../../src/apps/main/index");
