import type { InputKeyCell } from "./buildCells";

export interface Point {
  x: number;
  y: number;
}

/** The key that a touch there presses. Some spacers hand it on to a neighbour, the others to nobody. */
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
    // A key without a value goes by its type: the gap beside backspace deletes.
    keyCells.find(({ key }) => key.type === delegateKey)
  );
}
