import { VoiceRecorderStatusEnum } from "../../../../services/voice/voiceEnums";
import { type ColorScheme, useTheme } from "../../../../ui/theme/useTheme";

const { IDLE, STARTING, RECORDING, PROCESSING } = VoiceRecorderStatusEnum;

/** The button's body; it rests in every status that is not named. */
export const STATUS_COLORS: Partial<
  Record<VoiceRecorderStatusEnum, Record<ColorScheme, string>>
> & { [IDLE]: Record<ColorScheme, string> } = {
  [IDLE]: { dark: "rgba(242, 241, 240, 1)", light: "rgba(17, 17, 17, 1)" },
  [STARTING]: { dark: "rgba(242, 241, 240, 0.35)", light: "rgba(17, 17, 17, 0.25)" },
  [RECORDING]: { dark: "rgba(242, 241, 240, 1)", light: "rgba(17, 17, 17, 1)" },
  [PROCESSING]: { dark: "rgba(242, 241, 240, 1)", light: "rgba(29, 26, 26, 1)" },
};

const DARK = {
  /** What is drawn on the body. */
  content: "rgba(17, 17, 17, 1)",
  progress: "rgba(119, 119, 119, 0.2)",
  mask: "rgba(242, 241, 240, 0.05)",
  label: "rgba(17, 17, 17, 0.75)",
};

const LIGHT: typeof DARK = {
  content: "rgba(242, 241, 240, 1)",
  progress: "rgba(242, 241, 240, 0.25)",
  mask: "rgba(17, 17, 17, 0.05)",
  label: "rgba(242, 241, 240, 0.5)",
};

export const useVoiceButtonColors = () => (useTheme().isDarkMode ? DARK : LIGHT);
