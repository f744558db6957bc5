import type { HostInputContext } from "../KeyboardServiceModule";
import type { VoiceRecorderPolicyEnum, VoiceSessionModeEnum } from "./voiceEnums";

/** Where the words of a dictation go; the keyboard stores it before each start. */
export interface KeyboardInputContext extends Partial<HostInputContext> {
  voiceSessionMode?: VoiceSessionModeEnum;
  /** Only for a rewrite whose selection is known already. */
  cursorPosition?: number;
  /** Absent unless the selected text has to be read first. */
  voiceRecorderPolicy?: VoiceRecorderPolicyEnum;
}
