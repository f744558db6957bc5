import type { HostInputContext } from "../KeyboardServiceModule";
import type { VoiceRecorderPolicyEnum, VoiceSessionModeEnum } from "./voiceEnums";

/**
 * The text field that the user is dictating into. The keyboard stores this record before each
 * dictation.
 */
export interface KeyboardInputContext extends Partial<HostInputContext> {
  voiceSessionMode?: VoiceSessionModeEnum;
  /**
   * Start position of the text to rewrite. Set only if nothing is selected: the keyboard then
   * rewrites the text that it inserted last.
   */
  cursorPosition?: number;
  /** What a recording may do while the selected text is still unknown. Currently never set. */
  voiceRecorderPolicy?: VoiceRecorderPolicyEnum;
}
