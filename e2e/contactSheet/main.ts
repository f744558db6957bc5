import { navigationRef } from "../../src/apps/main/shell/navigation/navigationRef";
import { rootRoutes } from "../../src/apps/main/shell/navigation/rootRoutes";
import { ContactSheet } from "./ContactSheet";
import { OverlayPage } from "./OverlayPage";

/** The main app with two pages more, in the places of some that the tests do not need. */
rootRoutes.Debug.component = ContactSheet;
rootRoutes.Feedback.component = OverlayPage;

Object.assign(globalThis, { navigationRef });
await import("../../src/apps/main/index");
