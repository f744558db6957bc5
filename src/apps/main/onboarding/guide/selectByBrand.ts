import { IS_MOTOROLA_DEVICE, IS_SAMSUNG_DEVICE } from "../../../../foundation/platformConstants";

/**
 * Chooses the image or video for the brand of this device, because the system settings look
 * different on each brand.
 */
export function selectByBrand<Media>(media: {
  samsung: Media;
  motorola: Media;
  other: Media;
}): Media {
  if (IS_SAMSUNG_DEVICE) return media.samsung;
  return IS_MOTOROLA_DEVICE ? media.motorola : media.other;
}
