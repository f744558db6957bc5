import { StyleSheet } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import { triggerKeyboardHaptic } from "../../../../keyboard-engine/haptics";
import {
  useInputContext,
  useKeyboardContext,
} from "../../../../keyboard-engine/host/keyboardContext";
import { keyboardInputService } from "../../../../keyboard-engine/host/keyboardInputService";
import {
  isReturnKeyShouldDisabled,
  isReturnKeyShouldHighlight,
  parseReturnTypeText,
} from "../../../../keyboard-engine/host/returnKey";
import { useTheme } from "../../../../ui/theme/useTheme";
import { ActionButton } from "../../shell/ActionButton";
import { useActionButtonColors } from "../../shell/useActionButtonColors";
import { fitFontSize } from "../fitFontSize";
import { ActionButtonText } from "./ActionButtonText";

const MARGIN = 12;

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
  const label = t(`keyboard_input__return_type__${parseReturnTypeText(returnType)}`);
  const width = isNarrowScreen ? 96 : 118;
  const pressReturn = () => {
    keyboardInputService
      .edit("typing", () => keyboardInputService.performReturnAction())
      .catch((error) => console.warn("Failed to press return", error));
    triggerKeyboardHaptic();
  };
  return (
    <ActionButton
      {...state}
      testID="return"
      underlayColor={highlightUnderlayColor}
      style={[isDarkMode ? styles.dark : styles.light, { width }]}
      onPress={pressReturn}
    >
      <ActionButtonText
        {...state}
        numberOfLines={1}
        style={{ fontSize: fitFontSize(label, 17, width - 2 * MARGIN) }}
      >
        {label}
      </ActionButtonText>
    </ActionButton>
  );
}

const styles = StyleSheet.create({
  dark: { backgroundColor: "rgba(119, 119, 119, 0.4)" },
  light: { backgroundColor: "rgba(255, 255, 255, 1)" },
});
