import { useEffect } from "react";
import { AppState } from "react-native";
import type { AppSettings } from "../../../foundation/native/stored/AppSettings";
import {
  MicrophoneRecorderStatusEnum,
  PIPControlStatusEnum,
} from "../../../foundation/native/stored/microphoneEnums";
import { IS_IOS } from "../../../foundation/platformConstants";
import {
  appSettingsActions,
  useAppSettingsState,
} from "../../../foundation/settings/appSettingsState";
import { mainAppStateActions } from "../../../foundation/state/mainAppState";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { promiseDelay } from "../../../foundation/tasks/promiseDelay";
import { ThrottledTaskScheduler } from "../../../foundation/tasks/ThrottledTaskScheduler";
import { useUserUsageState } from "../../../services/account/usage/userUsageState";
import { dynamicIslandService } from "../../../services/audio/dynamicIsland/dynamicIslandService";
import { microphoneRecorderService } from "../../../services/audio/microphoneRecorderService";
import { useMicrophoneRecorderState } from "../../../services/audio/microphoneRecorderStore";
import { pipControlService } from "../../../services/audio/pictureInPicture/pipControlService";
import {
  isPIPActive,
  usePIPControlState,
} from "../../../services/audio/pictureInPicture/pipControlStore";
import { voiceRecorderService } from "../../../services/voice/voiceRecorderService";
import { autoCloseAudioActions } from "./autoCloseAudio";

/**
 * Keeps the main app ready on iOS, so that the keyboard can record through it. An iOS keyboard
 * can't open the microphone itself, so the user would otherwise have to switch to the main app for
 * every dictation. Android doesn't need this.
 */

type KeepActiveMode = AppSettings["iosKeepActiveMode"];

const { clearStopTimer, resetStopTimer } = autoCloseAudioActions;
const { updateAppSettings } = appSettingsActions;

const modeChangeScheduler = new ThrottledTaskScheduler(0);
/**
 * Delay before the microphone is opened or closed. Doing so earlier would interrupt the switch's
 * animation.
 */
const SWITCH_ANIMATION_DURATION_MS = 250;

const isPIPMode = () => useAppSettingsState.getState().iosKeepActiveMode === "pictureInPicture";

export function useKeepActiveState(): boolean {
  const isPIP = useAppSettingsState((state) => state.iosKeepActiveMode === "pictureInPicture");
  const isPIPReady = usePIPControlState(({ status }) => status !== PIPControlStatusEnum.IDLE);
  const isMicrophoneOpen = useMicrophoneRecorderState(
    ({ status, isInterrupted }) => status !== MicrophoneRecorderStatusEnum.IDLE && !isInterrupted,
  );
  return isPIP ? isPIPReady : isMicrophoneOpen;
}

async function enableKeepActive(): Promise<void> {
  if (isPIPMode()) return pipControlService.setup();
  useMicrophoneRecorderState.setState({ status: MicrophoneRecorderStatusEnum.STARTING });
  await promiseDelay(SWITCH_ANIMATION_DURATION_MS);
  await microphoneRecorderService.startService();
  await resetStopTimer(true);
}

async function disableKeepActive(): Promise<void> {
  if (isPIPMode()) return pipControlService.cleanup();
  useMicrophoneRecorderState.setState({ status: MicrophoneRecorderStatusEnum.IDLE });
  await promiseDelay(SWITCH_ANIMATION_DURATION_MS);
  await closeMicrophone();
}

async function closeMicrophone(): Promise<void> {
  await voiceRecorderService.cancelRecording();
  await microphoneRecorderService.stopService();
  clearStopTimer();
}

/**
 * Switches to the given mode. Stores the mode before opening or closing the microphone, because
 * `KeepActiveController` reads the stored mode at that moment.
 */
async function applyKeepActiveMode(mode: KeepActiveMode): Promise<void> {
  if (mode === useAppSettingsState.getState().iosKeepActiveMode) return;
  if (mode === "pictureInPicture") {
    const { status } = useMicrophoneRecorderState.getState();
    const isMicrophoneOpen = status !== MicrophoneRecorderStatusEnum.IDLE;
    if (isMicrophoneOpen) await pipControlService.setup();
    await updateAppSettings({ iosKeepActiveMode: mode });
    if (isMicrophoneOpen) await closeMicrophone();
    return;
  }
  const isPIPReady = usePIPControlState.getState().status !== PIPControlStatusEnum.IDLE;
  await updateAppSettings({ iosKeepActiveMode: mode });
  if (!isPIPReady) return;
  await microphoneRecorderService.startService();
  await resetStopTimer(true);
  await pipControlService.cleanup();
}

async function changeAudioCloseDelay(audioCloseDelaySeconds: number): Promise<void> {
  if (audioCloseDelaySeconds === useAppSettingsState.getState().audioCloseDelaySeconds) return;
  await updateAppSettings({ audioCloseDelaySeconds });
  await resetStopTimer(true);
}

export const keepActiveActions = {
  enableKeepActive,
  disableKeepActive,
  changeKeepActiveMode: (mode: KeepActiveMode) =>
    modeChangeScheduler.scheduleTask(() => applyKeepActiveMode(mode)),
  changeAudioCloseDelay,
};

export const useKeepActiveActions = () => keepActiveActions;

/**
 * On iOS, tells the keyboard whether the picture-in-picture window is open, and keeps the Live
 * Activity up to date.
 */
export function useInitKeepActive(): void {
  useEffect(() => {
    if (!IS_IOS) return;
    const unsubscribeFromPIP = usePIPControlState.subscribe((state) => {
      fireAndForget(mainAppStateActions.updateMainAppState({ isPIPActive: isPIPActive(state) }));
    });
    const appStateSubscription = AppState.addEventListener("change", (state) => {
      if (state === "active") fireAndForget(pipControlService.syncStatus());
    });
    // Update the Live Activity when the usage changes, because it displays how much time the user
    // has saved.
    const unsubscribeFromUsage = useUserUsageState.subscribe(() =>
      fireAndForget(dynamicIslandService.update()),
    );
    return () => {
      unsubscribeFromUsage();
      unsubscribeFromPIP();
      appStateSubscription.remove();
    };
  }, []);
}
