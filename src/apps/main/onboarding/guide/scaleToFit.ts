export interface Size {
  width: number;
  height: number;
}

/** Returns the largest size that fits into the available area and keeps the aspect ratio. */
export function scaleToFit(original: Size, available: Size): Size {
  const aspectRatio = original.width / original.height;
  return available.width > available.height * aspectRatio
    ? { width: available.height * aspectRatio, height: available.height }
    : { width: available.width, height: available.width / aspectRatio };
}
