import {
  createElement,
  type ReactNode,
  type Ref,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
} from "react";
import { TextInput as WebTextInput } from "react-native-web";

interface Props {
  ref?: Ref<HTMLElement>;
  keyboardType?: string;
  returnKeyType?: string;
  dataSet?: Record<string, unknown>;
}

/**
 * Keeps the kinds of keyboard and return key on the element, where the input
 * method reads them. For the browser it is a plain field without a keyboard: its
 * email and phone fields have no selection, and a tablet's own keyboard must stay down.
 */
export function TextInput(all: Props): ReactNode {
  const { ref, keyboardType, returnKeyType, dataSet, ...props } = all;
  const element = useRef<HTMLElement>(null);
  useImperativeHandle(ref, () => element.current as HTMLElement, []);
  useLayoutEffect(() => {
    const field = element.current;
    // Most browsers tell nobody when the field that is written in is taken away.
    return () => field?.blur();
  }, []);
  return createElement(WebTextInput, {
    ...props,
    ref: element,
    inputMode: "none",
    dataSet: { ...dataSet, keyboardType, returnKeyType },
  });
}

TextInput.State = Object.assign(WebTextInput.State, {
  currentlyFocusedInput: () => WebTextInput.State.currentlyFocusedField(),
});
