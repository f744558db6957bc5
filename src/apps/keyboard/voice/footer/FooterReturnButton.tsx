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
import { useKeyboardColors } from "../../keyboardColors";
import { ActionButton } from "../../shell/ActionButton";
import { enqueueTyping } from "../../typing/enqueueTyping";
import { ActionButtonText } from "./ActionButtonText";

/** Return key. Its label and action depend on the host app's field. */
export function FooterReturnButton({ isNarrowScreen }: { isNarrowScreen: boolean }) {
  const { t } = useTranslation();
  const { returnType = 0 } = useKeyboardContext();
  const { hasText } = useInputContext();
  const buttonState = {
    disabled: isReturnKeyShouldDisabled(returnType, hasText),
    highlight: isReturnKeyShouldHighlight(returnType),
  };
  const { key, pressedHighlight } = useKeyboardColors();
  const label = t(`keyboard_input__return_type__${parseReturnTypeText(returnType)}`);
  const width = isNarrowScreen ? 96 : 118;
  const pressReturn = () => {
    enqueueTyping(() => keyboardInputService.performReturnAction());
    triggerKeyboardHaptic();
  };
  return (
    <ActionButton
      {...buttonState}
      testID="return"
      underlayColor={pressedHighlight}
      style={{ backgroundColor: key, width, paddingHorizontal: 12 }}
      onPress={pressReturn}
    >
      <ActionButtonText {...buttonState} numberOfLines={1} adjustsFontSizeToFit>
        {label}
      </ActionButtonText>
    </ActionButton>
  );
}
