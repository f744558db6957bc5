import { VoiceRecorderStatusEnum } from "../../../foundation/native/stored/voiceEnums";
import {
  InteractionModeEnum,
  useSpeechModeState,
} from "../../../keyboard-engine/recording/speechModeState";
import { useVoiceRecorderState } from "../../../services/voice/voiceRecorderStore";

const { STARTING, RECORDING, PROCESSING } = VoiceRecorderStatusEnum;

const isBusy = ({ status }: { status: VoiceRecorderStatusEnum }) =>
  status === STARTING || status === RECORDING || status === PROCESSING;

const isAskedFor = ({ interactionMode }: { interactionMode: InteractionModeEnum }) =>
  interactionMode !== InteractionModeEnum.IDLE;

/** From the beginning of a recording until its text is there. */
export const useIsRecorderBusy = (): boolean => useVoiceRecorderState(isBusy);

/** From the tap on, before the session itself has heard of it. */
export const isDictationUnderWay = (): boolean =>
  isBusy(useVoiceRecorderState.getState()) || isAskedFor(useSpeechModeState.getState());

export function useIsDictationUnderWay(): boolean {
  const wasAskedFor = useSpeechModeState(isAskedFor);
  return useIsRecorderBusy() || wasAskedFor;
}
