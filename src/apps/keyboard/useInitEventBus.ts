import { darwinEventBusService } from "../../foundation/darwinEventBusService";
import { useScreenWatcher } from "../../foundation/screenWatcherService";
import { appOnboardingStateActions } from "../../foundation/state/appOnboardingState";
import { mainAppStateActions } from "../../foundation/state/mainAppState";
import { type BusListeners, useBusListeners } from "../../foundation/useBusListeners";
import { syncInterfaceLanguageTag } from "../../i18n/interfaceLanguageChoice";
import { voiceRecorderStateActions } from "../../services/voice/voiceRecorderStore";

/** Heard only while the keyboard is shown: a ping tells whether it is. */
const LISTENERS: BusListeners = {
  onPingKeyboardApp: () => darwinEventBusService.emit("onKeyboardAppPong"),
  onAppOnboardingStateUpdate: appOnboardingStateActions.syncAppOnboardingState,
  onMainAppStateUpdate: mainAppStateActions.syncMainAppState,
  onInterfaceLanguageUpdate: syncInterfaceLanguageTag,
  onVoiceRecorderStateUpdate: voiceRecorderStateActions.syncVoiceRecorderState,
};

export function useInitEventBus(): void {
  useBusListeners(LISTENERS);
  useScreenWatcher();
}
