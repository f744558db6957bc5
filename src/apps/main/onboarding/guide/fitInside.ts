export interface Size {
  width: number;
  height: number;
}

/** As large as the area allows, with its own proportions. */
export function fitInside(picture: Size, area: Size): Size {
  const ratio = picture.width / picture.height;
  return area.width > area.height * ratio
    ? { width: area.height * ratio, height: area.height }
    : { width: area.width, height: area.width / ratio };
}
