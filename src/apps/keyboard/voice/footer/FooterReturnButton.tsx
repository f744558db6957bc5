import { StyleSheet } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import { triggerKeyboardHaptic } from "../../../../keyboard-engine/haptics";
import { useInputContext, useKeyboardContext } from "../../../../keyboard-engine/keyboardContext";
import { keyboardInputService } from "../../../../keyboard-engine/keyboardInputService";
import {
  isReturnKeyShouldDisabled,
  isReturnKeyShouldHighlight,
  parseReturnTypeText,
} from "../../../../keyboard-engine/returnKey";
import { useTheme } from "../../../../ui/theme/useTheme";
import { ActionButton } from "../../shell/ActionButton";
import { useActionButtonColors } from "../../shell/useActionButtonColors";
import { ActionButtonText } from "./ActionButtonText";

/** What the host's field wants its return key to do. */
export function FooterReturnButton({ isNarrowScreen }: { isNarrowScreen: boolean }) {
  const { t } = useTranslation();
  const { isDarkMode } = useTheme();
  const { returnType = 0 } = useKeyboardContext();
  const { hasText } = useInputContext();
  const state = {
    disabled: isReturnKeyShouldDisabled(returnType, hasText),
    highlight: isReturnKeyShouldHighlight(returnType),
  };
  const { highlightUnderlayColor } = useActionButtonColors();
  const pressReturn = () => {
    keyboardInputService
      .performReturnAction()
      .catch((error) => console.warn("Failed to press return", error));
    triggerKeyboardHaptic();
  };
  return (
    <ActionButton
      {...state}
      testID="return"
      underlayColor={highlightUnderlayColor}
      style={[
        styles.button,
        isNarrowScreen && styles.narrow,
        isDarkMode ? styles.dark : styles.light,
      ]}
      onPress={pressReturn}
    >
      <ActionButtonText {...state} numberOfLines={1}>
        {t(`keyboard_input__return_type__${parseReturnTypeText(returnType)}`)}
      </ActionButtonText>
    </ActionButton>
  );
}

const styles = StyleSheet.create({
  button: { width: 118, height: 48 },
  narrow: { width: 96 },
  dark: { backgroundColor: "rgba(119, 119, 119, 0.4)" },
  light: { backgroundColor: "rgba(255, 255, 255, 1)" },
});
