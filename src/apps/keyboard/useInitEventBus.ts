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

/**
 * Handlers for events on the event bus between the two apps. They are active only while the
 * keyboard is visible. The main app sends `onPingKeyboardApp` to find out whether this is the case.
 */
const EVENT_BUS_LISTENERS: BusListeners = {
  onPingKeyboardApp: () => darwinEventBusService.emit("onKeyboardAppPong"),

  onAppOnboardingStateUpdate: appOnboardingStateActions.syncAppOnboardingState,
  onMainAppStateUpdate: mainAppStateActions.syncMainAppState,
  onImportantNotificationUpdate: importantNotificationActions.syncImportantNotification,
  onInterfaceLanguageUpdate: syncInterfaceLanguageTag,
  // On Android, the keyboard does the recording itself, so its own state is newer than the
  // published one.
  ...(IS_IOS && { onVoiceRecorderStateUpdate: syncVoiceRecorderState }),

  onStartVoiceRecording: () => voiceRecorderService.startRecording(),
  async onStopVoiceRecording() {
    const { status } = microphoneRecorderService.state;
    await voiceRecorderService.stopRecording();
    // `stopRecording` doesn't release a microphone that is open without a recording.
    if (status === MicrophoneRecorderStatusEnum.ACTIVE)
      await microphoneRecorderService.stopService();
  },
  // `stopService` also releases the microphone if the user cancels a dictation that is still
  // starting.
  onCancelVoiceRecording: () => voiceRecorderService.stopService(),
  onStartSilentDetection: () => microphoneRecorderService.startSilentDetection(),
  onStopSilentDetection: () => microphoneRecorderService.stopSilentDetection(),
  onStopMicrophoneService: () => microphoneRecorderService.stopService(),
  onEnableAudioSending: () => voiceRecorderService.enableSending(),
  onDisableAudioSending: () => voiceRecorderService.disableSending(),
  onRetryAudioProcessing: () => voiceRecorderService.retryProcessing(),
  onKeyboardDidDisappear: () => voiceRecorderService.cancelDictationOnKeyboardHide(),
  async onKeyboardDebugSaveLog() {
    const content = await sharedStorageService.getItem("keyboardDebugLog");
    await debugFileService.saveLog({ type: "Keyboard debug info", content });
  },
};

export function useInitEventBus(): void {
  useEventBusListeners(EVENT_BUS_LISTENERS);
  useScreenWatcher();
}
