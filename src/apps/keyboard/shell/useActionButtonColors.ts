import { useTheme } from "../../../ui/theme/useTheme";

interface ActionButtonState {
  highlight?: boolean;
  disabled?: boolean;
}

interface ActionButtonColors {
  backgroundColor: string;
  /** The fill while the button is pressed. */
  underlayColor: string;
  textColor: string;
  iconColor: string;
  highlightUnderlayColor: string;
}

const DARK = {
  text: "rgba(242, 241, 240, 1)",
  quietIcon: "rgba(242, 241, 240, 0.75)",
  disabledText: "rgba(242, 241, 240, 0.35)",
  ground: "rgba(119, 119, 119, 0.2)",
  disabledGround: "rgba(119, 119, 119, 0.1)",
  highlightGround: "rgba(119, 119, 119, 0.5)",
  highlightUnderlay: "rgba(119, 119, 119, 0.1)",
};

const LIGHT: typeof DARK = {
  text: "rgba(17, 17, 17, 1)",
  quietIcon: "rgba(17, 17, 17, 0.75)",
  disabledText: "rgba(17, 17, 17, 0.25)",
  ground: "rgba(119, 119, 119, 0.1)",
  disabledGround: "rgba(119, 119, 119, 0.05)",
  highlightGround: "rgba(255, 255, 255, 1)",
  highlightUnderlay: "rgba(119, 119, 119, 0.3)",
};

const UNDERLAY = "rgba(119, 119, 119, 0.3)";

export function useActionButtonColors(state: ActionButtonState = {}): ActionButtonColors {
  const { highlight = false, disabled = false } = state;
  const colors = useTheme().isDarkMode ? DARK : LIGHT;
  const shared = {
    underlayColor: highlight ? colors.highlightUnderlay : UNDERLAY,
    highlightUnderlayColor: colors.highlightUnderlay,
  };
  if (disabled) {
    const { disabledText } = colors;
    return {
      ...shared,
      backgroundColor: colors.disabledGround,
      textColor: disabledText,
      iconColor: disabledText,
    };
  }
  return {
    ...shared,
    backgroundColor: highlight ? colors.highlightGround : colors.ground,
    textColor: colors.text,
    iconColor: highlight ? colors.text : colors.quietIcon,
  };
}
