import type { KeyRecord } from "../InputMethod";

export const BACKSPACE_KEY: KeyRecord = { type: "backspace", label: "⌫" };

export const RETURN_KEY: KeyRecord = { type: "return", label: "return" };

export const createSwitchViewKey = (value: string, label: string): KeyRecord => ({
  type: "switchView",
  value,
  label,
});

/**
 * Creates a character key with a label that is smaller than usual, so that several characters fit
 * on the key.
 */
export const createLabelledKey = (value: string, label: string): KeyRecord => ({
  type: "character",
  value,
  label,
  props: { labelStyle: { fontSize: 18 } },
});

/** Creates a key that inserts its character directly instead of sending it to the engine. */
export const createDirectInsertKey = (value: string): KeyRecord => ({
  type: "character",
  value,
  props: { directInsert: true },
});
