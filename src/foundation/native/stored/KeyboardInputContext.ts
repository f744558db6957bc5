import type { HostInputContext } from "../KeyboardServiceModule";
import type { VoiceRecorderPolicyEnum, VoiceSessionModeEnum } from "./voiceEnums";

/**
 * The text field that a dictation is for. The keyboard stores this record before each dictation.
 */
export interface KeyboardInputContext extends Partial<HostInputContext> {
  voiceSessionMode?: VoiceSessionModeEnum;
  /**
   * Start of the text to rewrite if the user hasn't selected any: then it is the text that the
   * keyboard inserted last.
   */
  cursorPosition?: number;
  /** Restricts a recording while the selected text is unknown. No code sets it at present. */
  voiceRecorderPolicy?: VoiceRecorderPolicyEnum;
}
