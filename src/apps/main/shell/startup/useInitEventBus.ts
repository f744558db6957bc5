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

/** The dictation runs in the keyboard; the main app keeps its own copies in step. */
const EVENT_BUS_LISTENERS: BusListeners = {
  onPingMainApp: () => darwinEventBusService.emit("onMainAppPong"),
  // The keyboard may have overwritten a change of this app.
  onAppOnboardingStateUpdate: appOnboardingStateActions.syncAppOnboardingState,
  onVoiceRecorderStateUpdate: syncVoiceRecorderState,
  onMicrophoneRecorderStateUpdate: microphoneRecorderStateActions.syncMicrophoneRecorderState,
  onImportantNotificationUpdate: importantNotificationActions.syncImportantNotification,
};

export function useInitEventBus(): void {
  useEventBusListeners(EVENT_BUS_LISTENERS);
  useScreenWatcher();
}
