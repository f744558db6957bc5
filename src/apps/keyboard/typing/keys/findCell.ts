import type { InputKeyCell } from "./buildCells";

export interface Point {
  x: number;
  y: number;
}

/** The key that a touch there presses. Some spacers hand it on to a neighbour, the others to nobody. */
export function findCell(cells: InputKeyCell[], { x, y }: Point): InputKeyCell | undefined {
  const touched = cells.find(
    ({ layout, hitSlop }) =>
      x >= layout.x - hitSlop.x &&
      x <= layout.x + layout.width + hitSlop.x &&
      y >= layout.y - hitSlop.y &&
      y <= layout.y + layout.height + hitSlop.y,
  );
  if (touched?.key.type !== "spacer") return touched;
  const { delegateKey } = touched.key;
  if (delegateKey === undefined) return undefined;
  const keys = cells.filter(({ key }) => key.type !== "spacer");
  return (
    keys.find(({ key }) => key.value === delegateKey) ??
    // A key without a value goes by its type: the gap beside backspace deletes.
    keys.find(({ key }) => key.type === delegateKey)
  );
}
