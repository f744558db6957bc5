import { darwinEventBusService } from "../../../../foundation/darwinEventBusService";
import { useScreenWatcher } from "../../../../foundation/screenWatcherService";
import { appOnboardingStateActions } from "../../../../foundation/state/appOnboardingState";
import {
  type BusListeners,
  useEventBusListeners,
} from "../../../../foundation/useEventBusListeners";
import { microphoneRecorderStateActions } from "../../../../services/audio/microphoneRecorderStore";
import { importantNotificationActions } from "../../../../services/voice/importantNotificationStore";
import { syncVoiceRecorderState } from "../../../../services/voice/voiceRecorderStore";

/**
 * Updates the main app's copies of state that the keyboard changes, such as that of a dictation.
 */
const EVENT_BUS_LISTENERS: BusListeners = {
  onPingMainApp: () => darwinEventBusService.emit("onMainAppPong"),
  // The keyboard may have overwritten a change of this app, which is then made again.
  onAppOnboardingStateUpdate: appOnboardingStateActions.syncAppOnboardingState,
  onVoiceRecorderStateUpdate: syncVoiceRecorderState,
  onMicrophoneRecorderStateUpdate: microphoneRecorderStateActions.syncMicrophoneRecorderState,
  onImportantNotificationUpdate: importantNotificationActions.syncImportantNotification,
};

export function useInitEventBus(): void {
  useEventBusListeners(EVENT_BUS_LISTENERS);
  useScreenWatcher();
}
