import type { HostInputContext } from "../KeyboardServiceModule";
import type { VoiceRecorderPolicyEnum, VoiceSessionModeEnum } from "./voiceEnums";

/**
 * The text field in which the user last started a dictation. The field's text is deleted from the
 * storage as soon as it is no longer needed.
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
