import type { KeyDefinition, KeyRecord } from "../InputMethod";

export const SPACE_KEY: KeyRecord = { type: "space", flex: 4.5 };

const createIconSizeProps = (iconSize?: number) => iconSize && { props: { iconSize } };

export const createShiftKey = (flex: number, iconSize?: number): KeyRecord => ({
  type: "shift",
  label: "⇧",
  flex,
  ...createIconSizeProps(iconSize),
});

export const createBackspaceKey = (flex: number, iconSize?: number): KeyRecord => ({
  type: "backspace",
  label: "⌫",
  flex,
  ...createIconSizeProps(iconSize),
});

/**
 * Creates the bottom row: a key that switches to `targetView`, the space bar and the Return key.
 */
export const createBottomRow = (
  targetView: string,
  label: string,
  flex = 2.4,
  returnFlex = flex,
): KeyDefinition[] => [
  { type: "switchView", value: targetView, label, flex },
  SPACE_KEY,
  { type: "return", label: "return", flex: returnFlex },
];
