import { VoiceRecorderStatusEnum } from "../../../../foundation/native/stored/voiceEnums";
import { useNoticeState } from "../../../../keyboard-engine/notices/notice";
import { useVoiceRecorderState } from "../../../../services/voice/voiceRecorderStore";

const { IDLE, SUCCESS } = VoiceRecorderStatusEnum;

/** The tips that invite to speak make way for an error: it would lie over their edge. */
export function useIsReadyToSpeak(): boolean {
  const isIdle = useVoiceRecorderState(({ status }) => status === IDLE || status === SUCCESS);
  const hasNotice = useNoticeState(({ notice }) => notice !== null);
  return isIdle && !hasNotice;
}
