import { darwinEventBusService } from "../../foundation/darwinEventBusService";
import { MicrophoneRecorderStatusEnum } from "../../foundation/native/stored/microphoneEnums";
import { IS_IOS } from "../../foundation/platformConstants";
import { useScreenWatcher } from "../../foundation/screenWatcherService";
import { appOnboardingStateActions } from "../../foundation/state/appOnboardingState";
import { mainAppStateActions } from "../../foundation/state/mainAppState";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";
import { type BusListeners, useEventBusListeners } from "../../foundation/useEventBusListeners";
import { syncInterfaceLanguageTag } from "../../i18n/interfaceLanguageChoice";
import { microphoneRecorderService } from "../../services/audio/microphoneRecorderService";
import { debugFileService } from "../../services/debugLog/debugFileService";
import { importantNotificationActions } from "../../services/voice/importantNotificationStore";
import { voiceRecorderService } from "../../services/voice/voiceRecorderService";
import { syncVoiceRecorderState } from "../../services/voice/voiceRecorderStore";

/** Heard only while the keyboard is shown: a ping tells whether it is. */
const EVENT_BUS_LISTENERS: BusListeners = {
  onPingKeyboardApp: () => darwinEventBusService.emit("onKeyboardAppPong"),

  onAppOnboardingStateUpdate: appOnboardingStateActions.syncAppOnboardingState,
  onMainAppStateUpdate: mainAppStateActions.syncMainAppState,
  onImportantNotificationUpdate: importantNotificationActions.syncImportantNotification,
  onInterfaceLanguageUpdate: syncInterfaceLanguageTag,
  // Elsewhere the keyboard records itself, and knows better than what it has told.
  ...(IS_IOS && { onVoiceRecorderStateUpdate: syncVoiceRecorderState }),

  onStartVoiceRecording: () => voiceRecorderService.startRecording(),
  async onStopVoiceRecording() {
    const { status } = microphoneRecorderService.state;
    await voiceRecorderService.stopRecording();
    // Open without a recording, it would wait for one that never ends.
    if (status === MicrophoneRecorderStatusEnum.ACTIVE)
      await microphoneRecorderService.stopService();
  },
  // It may have opened for a start that is given up before the session hears of it.
  onCancelVoiceRecording: () => voiceRecorderService.stopService(),
  onStartSilentDetection: () => microphoneRecorderService.startSilentDetection(),
  onStopSilentDetection: () => microphoneRecorderService.stopSilentDetection(),
  onStopMicrophoneService: () => microphoneRecorderService.stopService(),
  onEnableAudioSending: () => voiceRecorderService.enableSending(),
  onDisableAudioSending: () => voiceRecorderService.disableSending(),
  onRetryAudioProcessing: () => voiceRecorderService.retryProcessing(),
  onKeyboardDidDisappear: () => voiceRecorderService.abandonDictation(),
  async onKeyboardDebugSaveLog() {
    const content = await sharedStorageService.getItem("keyboardDebugLog");
    await debugFileService.saveLog({ type: "Keyboard debug info", content });
  },
};

export function useInitEventBus(): void {
  useEventBusListeners(EVENT_BUS_LISTENERS);
  useScreenWatcher();
}
