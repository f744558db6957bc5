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

// Replaces some screens of the main app with test pages. The settings and the account settings
// remain available as `JumpGuide` and `SwipeBack`, two routes that only iOS uses.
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
  /** Waits until the app has opened its main screen at startup. */
  async waitForMainPage(): Promise<void> {
    while (navigationRef.getRootState()?.routes.at(-1)?.name !== "Main") {
      await new Promise(requestAnimationFrame);
    }
  },
  async openPage(name: "Settings" | "Debug"): Promise<void> {
    await testApi.waitForMainPage();
    navigationRef.navigate(name);
  },
  /** Opens a confirmation dialog. `OverlayPage` provides the implementation when it is rendered. */
  showConfirmDialog(_texts: DialogTexts): void {},
  /**
   * Completes the action that the user has confirmed in the dialog. `OverlayPage` provides the
   * implementation when the user confirms.
   */
  finishConfirmation(): void {},
};

declare global {
  interface Window {
    testApi: typeof testApi;
  }
}
window.testApi = testApi;
