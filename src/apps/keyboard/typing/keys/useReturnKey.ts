import {
  useInputContext,
  useKeyboardContext,
} from "../../../../keyboard-engine/host/keyboardContext";
import {
  isReturnKeyShouldDisabled,
  parseReturnTypeText,
} from "../../../../keyboard-engine/host/returnKey";

/** What the host's field wants its return key to do, and whether there is anything to do it with. */
export function useReturnKey() {
  const { returnType } = useKeyboardContext();
  const { hasText } = useInputContext();
  return {
    returnTypeText: parseReturnTypeText(returnType),
    isDisabled: isReturnKeyShouldDisabled(returnType, hasText),
  };
}
