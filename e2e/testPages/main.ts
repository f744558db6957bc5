import "../../src/apps/main/index";
import { navigationRef } from "../../src/apps/main/shell/navigation/navigationRef";
import { rootRoutes } from "../../src/apps/main/shell/navigation/rootRoutes";
import { appSettingsActions } from "../../src/foundation/settings/appSettingsState";
import { changeInterfaceLanguageTag } from "../../src/i18n/interfaceLanguageChoice";
import { useUserInfoState } from "../../src/services/account/userInfoState";
import {
  useVoiceHistoryState,
  voiceHistoryActions,
} from "../../src/services/history/voiceHistoryState";
import { GlobalActionSheet } from "../../src/ui/overlays/GlobalActionSheet";
import { GlobalFeedback } from "../../src/ui/overlays/GlobalFeedback";
import { GlobalToast } from "../../src/ui/overlays/GlobalToast";
import { ComponentGallery } from "./ComponentGallery";
import { type DialogTexts, OverlayPage } from "./OverlayPage";
import { SystemWindowsPage } from "./SystemWindowsPage";

// The main app, with pages of the tests' own in the places of others, which move to those of guides
// that only the other platform shows.
rootRoutes.JumpGuide.component = rootRoutes.Settings.component;
rootRoutes.SwipeBack.component = rootRoutes.AccountSettings.component;
rootRoutes.Debug.component = ComponentGallery;
rootRoutes.Settings.component = OverlayPage;
rootRoutes.AccountSettings.component = SystemWindowsPage;

const testApi = {
  navigationRef,
  GlobalActionSheet,
  GlobalFeedback,
  GlobalToast,
  voiceHistoryActions,
  useVoiceHistoryState,
  useUserInfoState,
  changeInterfaceLanguageTag,
  updateAppSettings: appSettingsActions.updateAppSettings,
  /** Once the app has found its own way. */
  async waitForMainPage(): Promise<void> {
    while (navigationRef.getRootState()?.routes.at(-1)?.name !== "Main") {
      await new Promise(requestAnimationFrame);
    }
  },
  async openPage(name: "Settings" | "Debug"): Promise<void> {
    await testApi.waitForMainPage();
    navigationRef.navigate(name);
  },
  /** Asks in a dialog, while the page of overlays is there. */
  showConfirmDialog(_texts: DialogTexts): void {},
  /** Ends what the dialog's last confirmation has begun. */
  finishConfirmation(): void {},
};

declare global {
  interface Window {
    testApi: typeof testApi;
  }
}
window.testApi = testApi;
