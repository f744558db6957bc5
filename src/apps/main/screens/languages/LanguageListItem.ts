/** A language that the user can select from a list. */
export interface LanguageListItem {
  tag: string;
  /** The code that the caller stores for this language. */
  code: string;
  /** The language's name in the language itself. */
  label: string;
  en_label: string;
  /** Marks the language as selected, whatever the list's `value` is. */
  isSelected?: boolean;
  /** Dims the language and prevents its selection. */
  isDisabled?: boolean;
  /** If false, the language can't be selected, but isn't dimmed. */
  isSelectable?: boolean;
}
