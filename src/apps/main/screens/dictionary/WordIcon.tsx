import { AppIconSet } from "../../../../ui/icons/AppIconSet";

/** Icon that shows who has added a word: a star for the server, a feather for the user. */
export function WordIcon({ isAutoAdded }: { isAutoAdded: boolean }) {
  return isAutoAdded ? (
    <AppIconSet.StarIcon size={18} className="text-success-main" opacity={0.5} />
  ) : (
    <AppIconSet.FeatherIcon size={18} className="text-typography-tertiary" opacity={0.6} />
  );
}
