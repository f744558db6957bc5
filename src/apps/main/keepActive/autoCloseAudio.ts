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

/** Gives the recorder time to write the last audio of a recording. */
const RECORDING_FLUSH_DELAY_MS = TIME_UNITS.SECOND;

/** The timer that closes the main app's microphone some time after the last dictation. */
export const useAutoCloseAudioState = create<{
  stopServiceTimer?: ReturnType<typeof setTimeout>;
}>()(() => ({}));

/**
 * Each change of the timer increases this number, so that an earlier `resetStopTimer` call that is
 * still reading the settings has no effect.
 */
let timerVersion = 0;

function clearStopTimer(): void {
  timerVersion++;
  clearTimeout(useAutoCloseAudioState.getState().stopServiceTimer);
  useAutoCloseAudioState.setState({ stopServiceTimer: undefined });
}

/**
 * Restarts the timer. With `skipZero`, a delay of 0 doesn't start it, so that a microphone that was
 * just opened stays open until the end of the next dictation.
 */
async function resetStopTimer(skipZero = false): Promise<void> {
  clearStopTimer();
  const version = timerVersion;
  const delayMs = await readCloseDelayMs();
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
 * Returns how long the microphone stays open after a dictation, or null if it is never closed. Only
 * on iOS does it stay open, because the keyboard records through the main app there.
 */
async function readCloseDelayMs(): Promise<number | null> {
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
 * A failed dictation counts as ended, because its error may stay on the screen indefinitely, and a
 * retry uploads the existing recording without the microphone.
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
