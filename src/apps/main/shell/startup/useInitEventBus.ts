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
 * Responds to the keyboard's pings, and updates the main app's copies of state that the keyboard
 * changes.
 */
const EVENT_BUS_LISTENERS: BusListeners = {
  onPingMainApp: () => darwinEventBusService.emit("onMainAppPong"),
  // Also restores changes by the main app that the keyboard has overwritten.
  onAppOnboardingStateUpdate: appOnboardingStateActions.syncAppOnboardingState,
  onVoiceRecorderStateUpdate: syncVoiceRecorderState,
  onMicrophoneRecorderStateUpdate: microphoneRecorderStateActions.syncMicrophoneRecorderState,
  onImportantNotificationUpdate: importantNotificationActions.syncImportantNotification,
};

export function useInitEventBus(): void {
  useEventBusListeners(EVENT_BUS_LISTENERS);
  useScreenWatcher();
}
