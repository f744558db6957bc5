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
 * Keeps the kinds of keyboard and return key on the element, where the input
 * method reads them. For the browser it is a plain field without a keyboard: its
 * email and phone fields have no selection, and a tablet's own keyboard must stay down.
 */
export function TextInput(allProps: Props): ReactNode {
  const { ref, keyboardType, returnKeyType, dataSet, autoFocus, ...props } = allProps;
  const isInModal = useContext(InModalContext);
  const elementRef = useRef<HTMLElement>(null);
  useImperativeHandle(ref, () => elementRef.current as HTMLElement, []);
  useLayoutEffect(() => {
    const field = elementRef.current;
    const focus = field?.focus;
    // A phone gives the focus to nothing that has no size.
    if (field) field.focus = () => field.offsetWidth * field.offsetHeight > 0 && focus?.call(field);
    // Most browsers tell nobody when the field that is written in is taken away.
    return () => field?.blur();
  }, []);
  return createElement(WebTextInput, {
    ...props,
    ref: elementRef,
    // A phone's keyboard does not come up for a modal that is still about to show.
    autoFocus: autoFocus && !isInModal,
    inputMode: "none",
    dataSet: { ...dataSet, keyboardType, returnKeyType },
  });
}

TextInput.State = Object.assign(WebTextInput.State, {
  currentlyFocusedInput: () => WebTextInput.State.currentlyFocusedField(),
});
