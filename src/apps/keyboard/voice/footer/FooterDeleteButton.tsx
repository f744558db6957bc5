import { useState } from "react";
import { triggerKeyboardHaptic } from "../../../../keyboard-engine/haptics";
import { ActionButton } from "../../shell/ActionButton";
import { ActionButtonIcon } from "../../shell/ActionButtonIcon";
import { useSwipeTouchLock } from "../../shell/useSwipeTouchLock";
import { useBackspaceKey } from "../../typing/useBackspaceKey";

export function FooterDeleteButton() {
  const [isPressed, setPressed] = useState(false);
  const { lockSwipeTouch, unlockSwipeTouch } = useSwipeTouchLock();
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
    <ActionButton testID="delete" onPressIn={pressIn} onPressOut={pressOut} onPress={press}>
      <ActionButtonIcon name={isPressed ? "deleteFilled" : "delete"} />
    </ActionButton>
  );
}
