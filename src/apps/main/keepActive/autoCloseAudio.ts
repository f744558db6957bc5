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

/** A recording's last sounds are written by then. */
const RECORDING_FLUSH_DELAY_MS = TIME_UNITS.SECOND;

/** Closes the main app's microphone when nobody has dictated for so long. */
export const useAutoCloseAudioState = create<{
  stopServiceTimer?: ReturnType<typeof setTimeout>;
}>()(() => ({}));

let timerVersion = 0;

function clearStopTimer(): void {
  timerVersion++;
  clearTimeout(useAutoCloseAudioState.getState().stopServiceTimer);
  useAutoCloseAudioState.setState({ stopServiceTimer: undefined });
}

/** With `skipZero` a microphone that was just opened stays so until the next dictation. */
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

/** Null for never. Only iOS keeps the microphone open for the keyboard, and lets people choose. */
async function readCloseDelayMs(): Promise<number | null> {
  if (!IS_IOS) return 0;
  const { iosKeepActiveMode, audioCloseDelaySeconds } = await appSettingService.getAppSettings();
  const isKeptOpen = iosKeepActiveMode === "pictureInPicture" || audioCloseDelaySeconds < 0;
  return isKeptOpen ? null : audioCloseDelaySeconds;
}

const isMicrophoneUnused = () =>
  microphoneRecorderService.state.status === MicrophoneRecorderStatusEnum.ACTIVE &&
  hasDictationEnded(voiceRecorderService.state.status);

/** A failed dictation may stay on the screen for ever, and needs no microphone to be sent again. */
const hasDictationEnded = (status: VoiceRecorderStatusEnum) =>
  status === VoiceRecorderStatusEnum.IDLE || status === VoiceRecorderStatusEnum.ERROR;

export const autoCloseAudioActions = { resetStopTimer, clearStopTimer };

export function useInitAutoCloseAudio(): void {
  const microphoneStatus = useMicrophoneRecorderState(({ status }) => status);
  const dictationStatus = useVoiceRecorderState(({ status }) => status);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the timer starts anew when the microphone opens
  useEffect(() => {
    if (hasDictationEnded(dictationStatus)) fireAndForget(resetStopTimer());
    else clearStopTimer();
  }, [microphoneStatus, dictationStatus]);
}
