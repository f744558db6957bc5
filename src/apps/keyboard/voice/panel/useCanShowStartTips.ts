import { VoiceRecorderStatusEnum } from "../../../../foundation/native/stored/voiceEnums";
import { useNoticeState } from "../../../../keyboard-engine/notices/notice";
import { useVoiceRecorderState } from "../../../../services/voice/voiceRecorderStore";

const { IDLE, SUCCESS } = VoiceRecorderStatusEnum;

/**
 * Whether the tips about starting a dictation may be visible. They are hidden during a dictation,
 * and while an error or a notice would overlap them.
 */
export function useCanShowStartTips(): boolean {
  const isIdle = useVoiceRecorderState(({ status }) => status === IDLE || status === SUCCESS);
  const hasNotice = useNoticeState(({ notice }) => notice !== null);
  return isIdle && !hasNotice;
}
