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
const GRACE = TIME_UNITS.SECOND;

/** Closes the main app's microphone when nobody has dictated for so long. */
export const useAutoCloseAudioState = create<{
  stopServiceTimer?: ReturnType<typeof setTimeout>;
}>()(() => ({}));

let calls = 0;

function clearStopTimer(): void {
  calls++;
  clearTimeout(useAutoCloseAudioState.getState().stopServiceTimer);
  useAutoCloseAudioState.setState({ stopServiceTimer: undefined });
}

/** With `skipZero` a microphone that was just opened stays so until the next dictation. */
async function resetStopTimer(skipZero = false): Promise<void> {
  clearStopTimer();
  const call = calls;
  const delay = await readCloseDelay();
  if (call !== calls || delay === null || (delay === 0 && skipZero) || !isOpenInVain()) return;
  const stopServiceTimer = setTimeout(() => {
    useAutoCloseAudioState.setState({ stopServiceTimer: undefined });
    if (isOpenInVain()) fireAndForget(microphoneRecorderService.stopService());
  }, delay + GRACE);
  useAutoCloseAudioState.setState({ stopServiceTimer });
}

/** Null for never. Only iOS keeps the microphone open for the keyboard, and lets people choose. */
async function readCloseDelay(): Promise<number | null> {
  if (!IS_IOS) return 0;
  const { iosKeepActiveMode, audioCloseDelaySeconds } = await appSettingService.getAppSettings();
  const isKept = iosKeepActiveMode === "pictureInPicture" || audioCloseDelaySeconds < 0;
  return isKept ? null : audioCloseDelaySeconds;
}

const isOpenInVain = () =>
  microphoneRecorderService.state.status === MicrophoneRecorderStatusEnum.ACTIVE &&
  isOver(voiceRecorderService.state.status);

/** A failed dictation may stay on the screen for ever, and needs no microphone to be sent again. */
const isOver = (status: VoiceRecorderStatusEnum) =>
  status === VoiceRecorderStatusEnum.IDLE || status === VoiceRecorderStatusEnum.ERROR;

export const autoCloseAudioActions = { resetStopTimer, clearStopTimer };

export function useInitAutoCloseAudio(): void {
  const microphone = useMicrophoneRecorderState(({ status }) => status);
  const dictation = useVoiceRecorderState(({ status }) => status);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the timer starts anew when the microphone opens
  useEffect(() => {
    if (isOver(dictation)) fireAndForget(resetStopTimer());
    else clearStopTimer();
  }, [microphone, dictation]);
}
