export interface Size {
  width: number;
  height: number;
}

/** As large as the area allows, with its own proportions. */
export function scaleToFit(original: Size, available: Size): Size {
  const aspectRatio = original.width / original.height;
  return available.width > available.height * aspectRatio
    ? { width: available.height * aspectRatio, height: available.height }
    : { width: available.width, height: available.width / aspectRatio };
}
