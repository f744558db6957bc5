import { IS_MOTOROLA_DEVICE, IS_SAMSUNG_DEVICE } from "../../../../foundation/platformConstants";

/** Guides show the system's pages as the phone in hand draws them. */
export function selectByBrand<Media>(media: {
  samsung: Media;
  motorola: Media;
  other: Media;
}): Media {
  if (IS_SAMSUNG_DEVICE) return media.samsung;
  return IS_MOTOROLA_DEVICE ? media.motorola : media.other;
}
