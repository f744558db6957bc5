/** Position and size of a key in points, usually relative to the keyboard's top left corner. */
export interface KeyLayout {
  x: number;
  y: number;
  width: number;
  height: number;
}
