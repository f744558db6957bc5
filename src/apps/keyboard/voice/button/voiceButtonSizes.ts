/** Sizes of the voice button in points, for each state of a dictation. */
export const VOICE_IDLE_SIZE = { width: 147, height: 60 };
export const VOICE_RECORDING_SIZE = { width: 109, height: 109 };
export const VOICE_PROCESSING_THINKING_SIZE = { width: 129, height: 60 };
export const VOICE_PROCESSING_SEARCHING_SIZE = { width: 212, height: 60 };
