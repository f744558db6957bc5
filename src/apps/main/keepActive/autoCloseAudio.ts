import { useEffect } from "react";
import { create } from "zustand";
import { TIME_UNITS } from "../../../foundation/configConstants";
import { MicrophoneRecorderStatusEnum } from "../../../foundation/native/stored/microphoneEnums";
import { VoiceRecorderStatusEnum } from "../../../foundation/native/stored/voiceEnums";
import { IS_IOS } from "../../../foundation/platformConstants";
import { appSettingService } from "../../../foundation/settings/appSettingService";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { microphoneRecorderService } from "../../../services/audio/microphoneRecorderService";
import { useMicrophoneRecorderState } from "../../../services/audio/microphoneRecorderStore";
import { voiceRecorderService } from "../../../services/voice/voiceRecorderService";
import { useVoiceRecorderState } from "../../../services/voice/voiceRecorderStore";

/**
 * Extra time before the microphone is released, so that the recorder can finish writing the
 * recording.
 */
const RECORDING_FLUSH_DELAY_MS = TIME_UNITS.SECOND;

/** Holds the timer that releases the main app's microphone some time after the last dictation. */
export const useAutoCloseAudioState = create<{
  stopServiceTimer?: ReturnType<typeof setTimeout>;
}>()(() => ({}));

/**
 * Incremented whenever the timer is restarted or cleared. After reading the settings,
 * `resetStopTimer` compares this number to find out whether a newer call has replaced it.
 */
let timerVersion = 0;

function clearStopTimer(): void {
  timerVersion++;
  clearTimeout(useAutoCloseAudioState.getState().stopServiceTimer);
  useAutoCloseAudioState.setState({ stopServiceTimer: undefined });
}

/**
 * Restarts the timer that releases the microphone. If the user has chosen a delay of 0, `skipZero`
 * prevents the timer from starting, so that a microphone that was just opened stays open until the
 * next dictation ends.
 */
async function resetStopTimer(skipZero = false): Promise<void> {
  clearStopTimer();
  const version = timerVersion;
  const delayMs = await readAudioCloseDelayMs();
  if (
    version !== timerVersion ||
    delayMs === null ||
    (delayMs === 0 && skipZero) ||
    !isMicrophoneUnused()
  )
    return;
  const stopServiceTimer = setTimeout(() => {
    useAutoCloseAudioState.setState({ stopServiceTimer: undefined });
    if (isMicrophoneUnused()) fireAndForget(microphoneRecorderService.stopService());
  }, delayMs + RECORDING_FLUSH_DELAY_MS);
  useAutoCloseAudioState.setState({ stopServiceTimer });
}

/**
 * Returns how long to keep the microphone open after a dictation, or null to keep it open
 * indefinitely. Always returns 0 on Android, where the keyboard doesn't record through the main
 * app.
 */
async function readAudioCloseDelayMs(): Promise<number | null> {
  if (!IS_IOS) return 0;
  const { iosKeepActiveMode, audioCloseDelaySeconds } = await appSettingService.getAppSettings();
  // Despite its name, `audioCloseDelaySeconds` is in milliseconds.
  const isKeptOpen = iosKeepActiveMode === "pictureInPicture" || audioCloseDelaySeconds < 0;
  return isKeptOpen ? null : audioCloseDelaySeconds;
}

const isMicrophoneUnused = () =>
  microphoneRecorderService.state.status === MicrophoneRecorderStatusEnum.ACTIVE &&
  hasDictationEnded(voiceRecorderService.state.status);

/**
 * Treats a failed dictation as ended. Its error may stay on the screen indefinitely, and a retry
 * doesn't need the microphone, because it uploads the existing recording.
 */
const hasDictationEnded = (status: VoiceRecorderStatusEnum) =>
  status === VoiceRecorderStatusEnum.IDLE || status === VoiceRecorderStatusEnum.ERROR;

export const autoCloseAudioActions = { resetStopTimer, clearStopTimer };

export function useInitAutoCloseAudio(): void {
  const microphoneStatus = useMicrophoneRecorderState(({ status }) => status);
  const dictationStatus = useVoiceRecorderState(({ status }) => status);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the timer also restarts when the microphone's status changes
  useEffect(() => {
    if (hasDictationEnded(dictationStatus)) fireAndForget(resetStopTimer());
    else clearStopTimer();
  }, [microphoneStatus, dictationStatus]);
}
