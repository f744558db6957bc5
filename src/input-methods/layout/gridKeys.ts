import type { KeyRecord } from "../InputMethod";

export const BACKSPACE: KeyRecord = { type: "backspace", label: "⌫" };

export const RETURN: KeyRecord = { type: "return", label: "return" };

export const switchView = (value: string, label: string): KeyRecord => ({
  type: "switchView",
  value,
  label,
});

/** Shows more than it types: several characters find room on it. */
export const labelled = (value: string, label: string): KeyRecord => ({
  type: "character",
  value,
  label,
  props: { labelStyle: { fontSize: 18 } },
});

/** Is written as it stands, beside what is being composed. */
export const direct = (value: string): KeyRecord => ({
  type: "character",
  value,
  props: { directInsert: true },
});
