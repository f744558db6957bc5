/** A key's rectangle, in points from the keyboard's top left corner. */
export interface KeyLayout {
  x: number;
  y: number;
  width: number;
  height: number;
}
