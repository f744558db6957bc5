import type { KeyDefinition, KeyRecord } from "../../../../input-methods/InputMethod";
import { useInputMethodEngineState } from "../../../../keyboard-engine/composition/inputMethodEngineState";

/** A key with everything that its definition leaves to the rules. */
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
  // A key with a label of its own means the same in every shift state.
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

/** What the key is at this moment: some are another one while something is being composed. */
export function resolveCompositionKey(key: InputKey): InputKey {
  const { isComposing } = useInputMethodEngineState.getState();
  if (!isComposing) return key;
  if (key.compositionOverride) return toInputKey(key.compositionOverride);
  const label = key.props?.composingLabel;
  return label ? { ...key, label, uppercaseLabel: label } : key;
}
