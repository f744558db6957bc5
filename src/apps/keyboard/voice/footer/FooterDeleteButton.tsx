import { useState } from "react";
import { StyleSheet } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import { triggerKeyboardHaptic } from "../../../../keyboard-engine/haptics";
import { ActionButton } from "../../shell/ActionButton";
import { ActionButtonIcon } from "../../shell/ActionButtonIcon";
import { useSymbolBubbleStore } from "../../shell/symbolBubble";
import { useSwipeTouchLock } from "../../shell/useSwipeTouchLock";
import { useBackspaceKey } from "../../typing/useBackspaceKey";

export function FooterDeleteButton() {
  const { t } = useTranslation();
  const [isPressed, setPressed] = useState(false);
  const { lockSwipeTouch, unlockSwipeTouch } = useSwipeTouchLock();
  const isBubbleOpen = useSymbolBubbleStore((state) => state.visible);
  const backspaceKey = useBackspaceKey(triggerKeyboardHaptic);
  const handlePressIn = () => {
    backspaceKey.startHold();
    lockSwipeTouch();
    setPressed(true);
  };
  const handlePressOut = () => {
    backspaceKey.stopHold();
    unlockSwipeTouch();
    setPressed(false);
  };
  const handlePress = () => {
    if (backspaceKey.shouldSkipBackspaceReleaseDispatch()) return;
    backspaceKey.handleBackspace();
    triggerKeyboardHaptic();
  };
  return (
    <ActionButton
      testID="delete"
      accessibilityLabel={t("common__delete")}
      // Hide the button while the symbol bubble covers it. Otherwise, a small part would be visible
      // at the bubble's rounded corner.
      style={isBubbleOpen && styles.covered}
      onPressIn={handlePressIn}
      onPressOut={handlePressOut}
      onPress={handlePress}
    >
      <ActionButtonIcon name={isPressed ? "deleteFilled" : "delete"} />
    </ActionButton>
  );
}

const styles = StyleSheet.create({ covered: { opacity: 0 } });
