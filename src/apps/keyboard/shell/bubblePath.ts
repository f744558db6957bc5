import type { KeyLayout } from "./KeyLayout";

interface BubbleShape {
  /** What rises over the key. Its lower edge is where the stem begins. */
  body: KeyLayout;
  /** The key, down to whose lower edge the stem reaches. */
  key: KeyLayout;
  corner: number;
  keyCorner: number;
  /** Of the hollows where the body hangs over the stem. */
  hollow: number;
}

/** One outline around a key and what has risen from it. */
export function bubblePath({ body, key, corner, keyCorner, hollow }: BubbleShape): string {
  const { x: left, y: top } = body;
  const right = left + body.width;
  const shoulder = top + body.height;
  const keyRight = key.x + key.width;
  const bottom = key.y + key.height;
  // Where there is little room beside the key, both roundings share it.
  const side = (overhang: number) => {
    const outer = Math.max(0, Math.min(corner, overhang / 2));
    return { outer, inner: Math.max(0, Math.min(hollow, overhang - outer)) };
  };
  const onRight = side(right - keyRight);
  const onLeft = side(key.x - left);
  const arc = (radius: number, x: number, y: number, isHollow = false) =>
    radius > 0 ? `A ${radius} ${radius} 0 0 ${isHollow ? 0 : 1} ${x} ${y}` : `L ${x} ${y}`;
  return [
    `M ${left + corner} ${top} H ${right - corner}`,
    arc(corner, right, top + corner),
    `V ${shoulder - onRight.outer}`,
    arc(onRight.outer, right - onRight.outer, shoulder),
    `H ${keyRight + onRight.inner}`,
    arc(onRight.inner, keyRight, shoulder + onRight.inner, true),
    `V ${bottom - keyCorner}`,
    arc(keyCorner, keyRight - keyCorner, bottom),
    `H ${key.x + keyCorner}`,
    arc(keyCorner, key.x, bottom - keyCorner),
    `V ${shoulder + onLeft.inner}`,
    arc(onLeft.inner, key.x - onLeft.inner, shoulder, true),
    `H ${left + onLeft.outer}`,
    arc(onLeft.outer, left, shoulder - onLeft.outer),
    `V ${top + corner}`,
    arc(corner, left + corner, top),
    "Z",
  ].join(" ");
}
