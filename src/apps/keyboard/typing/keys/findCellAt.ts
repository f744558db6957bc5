import type { InputKeyCell } from "./buildKeyCells";

export interface Point {
  x: number;
  y: number;
}

/**
 * Returns the key that is pressed by a touch at this point. Some spacers forward touches to a
 * neighbouring key (`delegateKey`). The others ignore them.
 */
export function findCellAt(cells: InputKeyCell[], { x, y }: Point): InputKeyCell | undefined {
  const touchedCell = cells.find(
    ({ layout, hitSlop }) =>
      x >= layout.x - hitSlop.x &&
      x <= layout.x + layout.width + hitSlop.x &&
      y >= layout.y - hitSlop.y &&
      y <= layout.y + layout.height + hitSlop.y,
  );
  if (touchedCell?.key.type !== "spacer") return touchedCell;
  const { delegateKey } = touchedCell.key;
  if (delegateKey === undefined) return undefined;
  const keyCells = cells.filter(({ key }) => key.type !== "spacer");
  return (
    keyCells.find(({ key }) => key.value === delegateKey) ??
    // Keys without a value, such as backspace, are found by their type.
    keyCells.find(({ key }) => key.type === delegateKey)
  );
}
