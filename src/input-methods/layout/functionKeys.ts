import type { KeyDefinition, KeyRecord } from "../InputMethod";

export const SPACE: KeyRecord = { type: "space", flex: 4.5 };

const withIcon = (iconSize?: number) => iconSize && { props: { iconSize } };

export const shift = (flex: number, iconSize?: number): KeyRecord => ({
  type: "shift",
  label: "⇧",
  flex,
  ...withIcon(iconSize),
});

export const backspace = (flex: number, iconSize?: number): KeyRecord => ({
  type: "backspace",
  label: "⌫",
  flex,
  ...withIcon(iconSize),
});

/** Leads to another view, types a blank, and ends the line. */
export const bottomRow = (
  view: string,
  label: string,
  flex = 2.4,
  returnFlex = flex,
): KeyDefinition[] => [
  { type: "switchView", value: view, label, flex },
  SPACE,
  { type: "return", label: "return", flex: returnFlex },
];
