import type { InputKeyCell } from "../keys/buildKeyCells";
import type { Point } from "../keys/findCellAt";
import type { FlickDirection } from "./KeyOverlay";

/**
 * Returns how far the arms of the flick cross extend beyond the key. Each arm roughly covers a
 * neighbouring key.
 */
export const getFlickArmSize = ({ layout, hitSlop }: Pick<InputKeyCell, "layout" | "hitSlop">) => ({
  x: layout.width + 2 * hitSlop.x + 3,
  y: layout.height + 2 * hitSlop.y - 2,
});

const clamp = (value: number, min: number, max: number) => Math.max(min, Math.min(value, max));

/**
 * Returns the arm of the flick cross that is closest to the finger, or "center" if the finger is on
 * the key. For small keys, the finger must move further to leave the centre than to return to it.
 * This prevents the selection from flickering.
 */
export function getDirectionFromTouch(
  cell: Pick<InputKeyCell, "layout" | "hitSlop">,
  finger: Point,
  previous: FlickDirection,
): FlickDirection {
  const { x, y, width, height } = cell.layout;
  const fromCenter = { x: finger.x - x - width / 2, y: finger.y - y - height / 2 };
  const isOnKey = Math.abs(fromCenter.x) <= width / 2 && Math.abs(fromCenter.y) <= height / 2;
  const shorterSide = Math.min(width, height);
  const radius =
    previous === "center" ? clamp(0.3 * shorterSide, 18, 28) : clamp(0.22 * shorterSide, 14, 22);
  if (isOnKey || Math.hypot(fromCenter.x, fromCenter.y) <= radius) return "center";

  const armSize = getFlickArmSize(cell);
  const anchors: [FlickDirection, Point][] = [
    ["left", { x: -(width + armSize.x) / 2, y: 0 }],
    ["top", { x: 0, y: -(height + armSize.y) / 2 }],
    ["right", { x: (width + armSize.x) / 2, y: 0 }],
    ["bottom", { x: 0, y: (height + armSize.y) / 2 }],
  ];
  const distance = ([, anchor]: (typeof anchors)[number]) =>
    Math.hypot(fromCenter.x - anchor.x, fromCenter.y - anchor.y);
  return anchors.reduce((nearest, anchor) =>
    distance(anchor) < distance(nearest) ? anchor : nearest,
  )[0];
}

/** Returns the direction of a quick swipe from its start to the current position of the finger. */
export function getSwipeDirection(start: Point, finger: Point): FlickDirection {
  const x = finger.x - start.x;
  const y = finger.y - start.y;
  if (x === 0 && y === 0) return "center";
  if (Math.abs(x) > Math.abs(y)) return x > 0 ? "right" : "left";
  return y > 0 ? "bottom" : "top";
}
