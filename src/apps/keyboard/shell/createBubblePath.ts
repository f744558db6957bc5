import type { KeyLayout } from "./KeyLayout";

interface BubbleShape {
  /** Upper part of the bubble, above the key. A narrower stem connects it to the key. */
  body: KeyLayout;
  /** Pressed key. The stem has the same width and ends at the key's lower edge. */
  key: KeyLayout;
  cornerRadius: number;
  keyCornerRadius: number;
  /** Radius of the concave corners where the stem meets the body. */
  filletRadius: number;
}

/**
 * Returns the SVG path of the bubble above a pressed key. The outline encloses both the bubble's
 * body and the key.
 */
export function createBubblePath({
  body,
  key,
  cornerRadius,
  keyCornerRadius,
  filletRadius,
}: BubbleShape): string {
  const { x: left, y: top } = body;
  const right = left + body.width;
  const bodyBottom = top + body.height;
  const keyRight = key.x + key.width;
  const keyBottom = key.y + key.height;
  // Reduce the radii if the body is only slightly wider than the key. Otherwise, its rounded corner
  // and the concave corner next to the stem wouldn't both fit.
  const getLowerCornerRadii = (overhang: number) => {
    const outer = Math.max(0, Math.min(cornerRadius, overhang / 2));
    return { outer, inner: Math.max(0, Math.min(filletRadius, overhang - outer)) };
  };
  const rightRadii = getLowerCornerRadii(right - keyRight);
  const leftRadii = getLowerCornerRadii(key.x - left);
  const arcTo = (radius: number, x: number, y: number, isConcave = false) =>
    radius > 0 ? `A ${radius} ${radius} 0 0 ${isConcave ? 0 : 1} ${x} ${y}` : `L ${x} ${y}`;
  return [
    `M ${left + cornerRadius} ${top} H ${right - cornerRadius}`,
    arcTo(cornerRadius, right, top + cornerRadius),
    `V ${bodyBottom - rightRadii.outer}`,
    arcTo(rightRadii.outer, right - rightRadii.outer, bodyBottom),
    `H ${keyRight + rightRadii.inner}`,
    arcTo(rightRadii.inner, keyRight, bodyBottom + rightRadii.inner, true),
    `V ${keyBottom - keyCornerRadius}`,
    arcTo(keyCornerRadius, keyRight - keyCornerRadius, keyBottom),
    `H ${key.x + keyCornerRadius}`,
    arcTo(keyCornerRadius, key.x, keyBottom - keyCornerRadius),
    `V ${bodyBottom + leftRadii.inner}`,
    arcTo(leftRadii.inner, key.x - leftRadii.inner, bodyBottom, true),
    `H ${left + leftRadii.outer}`,
    arcTo(leftRadii.outer, left, bodyBottom - leftRadii.outer),
    `V ${top + cornerRadius}`,
    arcTo(cornerRadius, left + cornerRadius, top),
    "Z",
  ].join(" ");
}
