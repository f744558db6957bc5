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
  const isCovered = useSymbolBubbleStore((state) => state.visible);
  const key = useBackspaceKey(triggerKeyboardHaptic);
  const pressIn = () => {
    key.startHold();
    lockSwipeTouch();
    setPressed(true);
  };
  const pressOut = () => {
    key.stopHold();
    unlockSwipeTouch();
    setPressed(false);
  };
  const press = () => {
    if (key.shouldSkipBackspaceReleaseDispatch()) return;
    key.handleBackspace();
    triggerKeyboardHaptic();
  };
  return (
    <ActionButton
      testID="delete"
      accessibilityLabel={t("common__delete")}
      // The symbols' rounder corner would leave a sliver of it.
      style={isCovered && styles.covered}
      onPressIn={pressIn}
      onPressOut={pressOut}
      onPress={press}
    >
      <ActionButtonIcon name={isPressed ? "deleteFilled" : "delete"} />
    </ActionButton>
  );
}

const styles = StyleSheet.create({ covered: { opacity: 0 } });
