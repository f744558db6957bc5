import { AppIconSet } from "../../../../ui/icons/AppIconSet";

/** Tells who has added a word: the server a star, its owner a feather. */
export function WordIcon({ isAutoAdded }: { isAutoAdded: boolean }) {
  return isAutoAdded ? (
    <AppIconSet.StarIcon size={18} className="text-success-main" opacity={0.5} />
  ) : (
    <AppIconSet.FeatherIcon size={18} className="text-typography-tertiary" opacity={0.6} />
  );
}
