import {
  useInputContext,
  useKeyboardContext,
} from "../../../../keyboard-engine/host/keyboardContext";
import {
  isReturnKeyShouldDisabled,
  parseReturnTypeText,
} from "../../../../keyboard-engine/host/returnKey";

/**
 * Returns the return key's action in the current field, such as search or send, and whether the key
 * is disabled because the field is empty.
 */
export function useReturnKey() {
  const { returnType } = useKeyboardContext();
  const { hasText } = useInputContext();
  return {
    returnTypeText: parseReturnTypeText(returnType),
    isDisabled: isReturnKeyShouldDisabled(returnType, hasText),
  };
}
