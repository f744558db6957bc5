import type { HostInputContext } from "../../foundation/native/KeyboardServiceModule";
import type { VoiceRecorderPolicyEnum, VoiceSessionModeEnum } from "./voiceEnums";

/** Where the words of a dictation go; the keyboard stores it before each start. */
export interface KeyboardInputContext extends Partial<HostInputContext> {
  voiceSessionMode?: VoiceSessionModeEnum;
  /** Only for a rewrite whose selection is known already. */
  cursorPosition?: number;
  /** Absent unless the selected text has to be read first. */
  voiceRecorderPolicy?: VoiceRecorderPolicyEnum;
}

/** The shared key it stands under; written without an event. */
export const KEYBOARD_INPUT_CONTEXT_KEY = "keyboardInputContext";

const PASSWORD = 7;

/** The host tells nothing of what stands in it, and nothing of it may be kept. */
export const isPasswordField = ({ keyboardType }: KeyboardInputContext) =>
  keyboardType === PASSWORD;
