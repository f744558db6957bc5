/** A language that can be chosen. */
export interface LanguageListItem {
  tag: string;
  /** What the caller stores. */
  code: string;
  /** Its name in itself. */
  label: string;
  en_label: string;
  /** Marked, whatever is chosen. */
  isSelected?: boolean;
  /** Pale, and not to be chosen. */
  isDisabled?: boolean;
  /** False: not to be chosen, and not pale. */
  isSelectable?: boolean;
}
