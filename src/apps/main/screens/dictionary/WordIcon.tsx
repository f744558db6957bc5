import { AppIconSet } from "../../../../ui/icons/AppIconSet";

/** Shows whether the server (star) or the user (feather) has added a word. */
export function WordIcon({ isAutoAdded }: { isAutoAdded: boolean }) {
  return isAutoAdded ? (
    <AppIconSet.StarIcon size={18} className="text-success-main" opacity={0.5} />
  ) : (
    <AppIconSet.FeatherIcon size={18} className="text-typography-tertiary" opacity={0.6} />
  );
}
