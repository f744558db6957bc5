import type { GestureInfo } from "../../shell/gestureInfo";

/**
 * Circle for cancelling the selection. Its centre is far below the middle of the keyboard, so only
 * its top is visible.
 */
export const CANCEL_CIRCLE = { centreY: 700, radius: 600 };

export function checkPointInCancelArea(gesture: GestureInfo): boolean {
  const { absoluteX, absoluteY, containerWidth } = gesture;
  const distance = Math.hypot(absoluteX - containerWidth / 2, absoluteY - CANCEL_CIRCLE.centreY);
  return distance <= CANCEL_CIRCLE.radius;
}
