import { createElement, type ReactNode } from "react";
import { TextInput as WebTextInput } from "react-native-web";

interface Props {
  keyboardType?: string;
  returnKeyType?: string;
  dataSet?: Record<string, unknown>;
}

/**
 * Keeps the kinds of keyboard and return key on the element, where the input
 * method reads them. For the browser it is a plain field without a keyboard: its
 * email and phone fields have no selection, and a tablet's own keyboard must stay down.
 */
export function TextInput({ keyboardType, returnKeyType, dataSet, ...props }: Props): ReactNode {
  return createElement(WebTextInput, {
    ...props,
    inputMode: "none",
    dataSet: { ...dataSet, keyboardType, returnKeyType },
  });
}

TextInput.State = Object.assign(WebTextInput.State, {
  currentlyFocusedInput: () => WebTextInput.State.currentlyFocusedField(),
});
