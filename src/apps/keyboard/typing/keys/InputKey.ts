import type { KeyDefinition, KeyRecord } from "../../../../input-methods/InputMethod";
import { useInputMethodEngineState } from "../../../../keyboard-engine/composition/inputMethodEngineState";

/** Key definition with default values and labels for everything that the layout omits. */
export interface InputKey extends KeyRecord {
  value: string;
  label: string;
  uppercaseValue: string;
  uppercaseLabel: string;
}

export type ShiftState = "off" | "shift" | "capsLock";

export function toInputKey(definition: KeyDefinition): InputKey {
  const key: KeyRecord =
    typeof definition === "string" ? { type: "character", value: definition } : definition;
  const { value = "", label } = key;
  // If the layout defines a label, shift changes neither the value nor the label by default.
  const uppercase = label === undefined ? value.toUpperCase() : undefined;
  return {
    ...key,
    value,
    label: label ?? value,
    uppercaseValue: key.uppercaseValue ?? uppercase ?? value,
    uppercaseLabel: key.uppercaseLabel ?? uppercase ?? label ?? value,
  };
}

export const getInputMethodKeyValue = (key: InputKey, shiftState: ShiftState): string =>
  shiftState === "off" ? key.value : key.uppercaseValue;

export const getInputMethodKeyLabel = (key: InputKey, shiftState: ShiftState): string =>
  shiftState === "off" ? key.label : key.uppercaseLabel;

/**
 * Returns the key with its current function and label. Both may change while the user is composing
 * a word.
 */
export function resolveCompositionKey(key: InputKey): InputKey {
  const { isComposing } = useInputMethodEngineState.getState();
  if (!isComposing) return key;
  if (key.compositionOverride) return toInputKey(key.compositionOverride);
  const label = key.props?.composingLabel;
  return label ? { ...key, label, uppercaseLabel: label } : key;
}
