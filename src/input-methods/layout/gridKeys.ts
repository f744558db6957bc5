import type { KeyRecord } from "../InputMethod";

export const BACKSPACE_KEY: KeyRecord = { type: "backspace", label: "⌫" };

export const RETURN_KEY: KeyRecord = { type: "return", label: "return" };

export const createSwitchViewKey = (value: string, label: string): KeyRecord => ({
  type: "switchView",
  value,
  label,
});

/** Shows more than it types: several characters find room on it. */
export const createLabelledKey = (value: string, label: string): KeyRecord => ({
  type: "character",
  value,
  label,
  props: { labelStyle: { fontSize: 18 } },
});

/** Is written as it stands, beside what is being composed. */
export const createDirectInsertKey = (value: string): KeyRecord => ({
  type: "character",
  value,
  props: { directInsert: true },
});
