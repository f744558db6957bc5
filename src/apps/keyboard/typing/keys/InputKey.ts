import type { KeyDefinition, KeyRecord } from "../../../../input-methods/InputMethod";
import { useInputMethodEngineState } from "../../../../keyboard-engine/composition/inputMethodEngineState";

/** Definition of a key, with defaults for the values and labels that its layout leaves out. */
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
  // By default, a key with its own label has the same value and label with and without shift.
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
 * Returns the key as it currently works. Some keys have another function or label while the user is
 * composing a word.
 */
export function resolveCompositionKey(key: InputKey): InputKey {
  const { isComposing } = useInputMethodEngineState.getState();
  if (!isComposing) return key;
  if (key.compositionOverride) return toInputKey(key.compositionOverride);
  const label = key.props?.composingLabel;
  return label ? { ...key, label, uppercaseLabel: label } : key;
}
