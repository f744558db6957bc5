import { useKeyboardColors } from "../keyboardColors";

interface ActionButtonState {
  highlight?: boolean;
  disabled?: boolean;
}

interface ActionButtonColors {
  backgroundColor: string;
  /** Background colour while the button is pressed. */
  underlayColor: string;
  textColor: string;
  iconColor: string;
}

export function useActionButtonColors(state: ActionButtonState = {}): ActionButtonColors {
  const { highlight = false, disabled = false } = state;
  const colors = useKeyboardColors();
  const underlayColor = highlight ? colors.pressedHighlight : colors.pressedButton;
  if (disabled) {
    const { disabledButton, disabledText } = colors;
    return {
      underlayColor,
      backgroundColor: disabledButton,
      textColor: disabledText,
      iconColor: disabledText,
    };
  }
  return {
    underlayColor,
    backgroundColor: highlight ? colors.highlight : colors.button,
    textColor: colors.text,
    iconColor: highlight ? colors.text : colors.secondaryText,
  };
}
