import {
  createElement,
  type ReactNode,
  type Ref,
  useContext,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
} from "react";
import { TextInput as WebTextInput } from "react-native-web";
import { InModalContext } from "./InModalContext";

interface Props {
  ref?: Ref<HTMLElement>;
  keyboardType?: string;
  returnKeyType?: string;
  autoFocus?: boolean;
  dataSet?: Record<string, unknown>;
}

/**
 * React Native's text field. It stores the types of keyboard and Return key on its element, where
 * the simulator reads them.
 *
 * The browser sees a plain text field without a keyboard, because its e-mail and number fields have
 * no selection, and the keyboard of a tablet must stay closed.
 */
export function TextInput(allProps: Props): ReactNode {
  const { ref, keyboardType, returnKeyType, dataSet, autoFocus, ...props } = allProps;
  const isInModal = useContext(InModalContext);
  const elementRef = useRef<HTMLElement>(null);
  useImperativeHandle(ref, () => elementRef.current as HTMLElement, []);
  useLayoutEffect(() => {
    const field = elementRef.current;
    const focus = field?.focus;
    // On Android, an element without a size cannot get the focus.
    if (field) field.focus = () => field.offsetWidth * field.offsetHeight > 0 && focus?.call(field);
    // Most browsers send no event when the focused text field is removed.
    return () => field?.blur();
  }, []);
  return createElement(WebTextInput, {
    ...props,
    ref: elementRef,
    // On Android, `autoFocus` does not open the keyboard in a modal that is not visible yet.
    autoFocus: autoFocus && !isInModal,
    inputMode: "none",
    dataSet: { ...dataSet, keyboardType, returnKeyType },
  });
}

TextInput.State = Object.assign(WebTextInput.State, {
  currentlyFocusedInput: () => WebTextInput.State.currentlyFocusedField(),
});
