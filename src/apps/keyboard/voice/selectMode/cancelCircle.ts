import type { GestureInfo } from "../../shell/gestureInfo";

/** The circle's centre lies far below the keyboard, in its middle: only the top of it shows. */
export const CANCEL_CIRCLE = { centreY: 700, radius: 600 };

export function checkPointInCancelArea(gesture: GestureInfo): boolean {
  const { absoluteX, absoluteY, containerWidth } = gesture;
  const distance = Math.hypot(absoluteX - containerWidth / 2, absoluteY - CANCEL_CIRCLE.centreY);
  return distance <= CANCEL_CIRCLE.radius;
}
