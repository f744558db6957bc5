import { VoiceRecorderStatusEnum } from "../../../../foundation/native/stored/voiceEnums";
import { useVoiceRecorderState } from "../../../../services/voice/voiceRecorderStore";

const { IDLE, SUCCESS } = VoiceRecorderStatusEnum;

/** The tips that invite to speak make way for an error. */
export const useIsReadyToSpeak = () =>
  useVoiceRecorderState(({ status }) => status === IDLE || status === SUCCESS);
