import type { KeyLayout } from "../../shell/KeyLayout";
import type { InputKeyCell } from "../keys/buildCells";
import type { FlickDirection } from "./KeyOverlay";

interface Point {
  x: number;
  y: number;
}

/** How far the arms of the flick cross reach beyond the key: to the middle of the next one's gap. */
export const getArmSpan = ({ layout, hitSlop }: Pick<InputKeyCell, "layout" | "hitSlop">) => ({
  x: layout.width + 2 * hitSlop.x + 3,
  y: layout.height + 2 * hitSlop.y - 2,
});

const clamp = (value: number, least: number, most: number) =>
  Math.max(least, Math.min(value, most));

/**
 * The arm that the finger is nearest to. On the key itself it is always the
 * centre; beside a small key it has to go a little further to leave the centre
 * than to come back.
 */
export function getDirectionFromTouch(
  cell: Pick<InputKeyCell, "layout" | "hitSlop">,
  finger: Point,
  previous: FlickDirection,
): FlickDirection {
  const { x, y, width, height }: KeyLayout = cell.layout;
  const fromCenter = { x: finger.x - x - width / 2, y: finger.y - y - height / 2 };
  const isOnKey = Math.abs(fromCenter.x) <= width / 2 && Math.abs(fromCenter.y) <= height / 2;
  const size = Math.min(width, height);
  const radius = previous === "center" ? clamp(0.3 * size, 18, 28) : clamp(0.22 * size, 14, 22);
  if (isOnKey || Math.hypot(fromCenter.x, fromCenter.y) <= radius) return "center";

  const arm = getArmSpan(cell);
  const anchors: [FlickDirection, Point][] = [
    ["left", { x: -(width + arm.x) / 2, y: 0 }],
    ["top", { x: 0, y: -(height + arm.y) / 2 }],
    ["right", { x: (width + arm.x) / 2, y: 0 }],
    ["bottom", { x: 0, y: (height + arm.y) / 2 }],
  ];
  const distance = ([, anchor]: (typeof anchors)[number]) =>
    Math.hypot(fromCenter.x - anchor.x, fromCenter.y - anchor.y);
  return anchors.reduce((nearest, each) =>
    distance(each) < distance(nearest) ? each : nearest,
  )[0];
}

/** Where a quick swipe goes, from where the finger went down. */
export function getSwipeDirection(start: Point, finger: Point): FlickDirection {
  const x = finger.x - start.x;
  const y = finger.y - start.y;
  if (x === 0 && y === 0) return "center";
  if (Math.abs(x) > Math.abs(y)) return x > 0 ? "right" : "left";
  return y > 0 ? "bottom" : "top";
}
