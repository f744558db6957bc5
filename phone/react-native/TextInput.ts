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
 * React Native's `TextInput`. It stores the keyboard type and the Return key type on its DOM
 * element, where the simulator reads them.
 *
 * For the browser, it is never an e-mail or number field, because these don't support selections.
 * The `inputMode` "none" prevents tablets from opening their own keyboard.
 */
export function TextInput(allProps: Props): ReactNode {
  const { ref, keyboardType, returnKeyType, dataSet, autoFocus, ...props } = allProps;
  const isInModal = useContext(InModalContext);
  const elementRef = useRef<HTMLElement>(null);
  useImperativeHandle(ref, () => elementRef.current as HTMLElement, []);
  useLayoutEffect(() => {
    const field = elementRef.current;
    const focus = field?.focus;
    // As on Android, don't focus an element that has no size.
    if (field) field.focus = () => field.offsetWidth * field.offsetHeight > 0 && focus?.call(field);
    // Blur the field when it is removed, because most browsers send no event in that case.
    return () => field?.blur();
  }, []);
  return createElement(WebTextInput, {
    ...props,
    ref: elementRef,
    // As on Android, `autoFocus` does not open the keyboard in a modal that is not visible yet.
    autoFocus: autoFocus && !isInModal,
    inputMode: "none",
    dataSet: { ...dataSet, keyboardType, returnKeyType },
  });
}

TextInput.State = Object.assign(WebTextInput.State, {
  currentlyFocusedInput: () => WebTextInput.State.currentlyFocusedField(),
});
