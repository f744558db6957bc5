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

// Starts the main app with test pages in place of some of its own. Two of the replaced pages stay
// available under the routes `JumpGuide` and `SwipeBack`, which only iOS uses.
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
  /** Resolves when the app has opened its main page after the start. */
  async waitForMainPage(): Promise<void> {
    while (navigationRef.getRootState()?.routes.at(-1)?.name !== "Main") {
      await new Promise(requestAnimationFrame);
    }
  },
  async openPage(name: "Settings" | "Debug"): Promise<void> {
    await testApi.waitForMainPage();
    navigationRef.navigate(name);
  },
  /** Opens a confirmation dialog. `OverlayPage` replaces this function when it is rendered. */
  showConfirmDialog(_texts: DialogTexts): void {},
  /**
   * Completes the action that the user has confirmed in the dialog. `OverlayPage` replaces this
   * function with each confirmation.
   */
  finishConfirmation(): void {},
};

declare global {
  interface Window {
    testApi: typeof testApi;
  }
}
window.testApi = testApi;
