/** A language that the user can select from a list. */
export interface LanguageListItem {
  tag: string;
  /** Code that is stored if the user selects this language. */
  code: string;
  /** Native name of the language, for example "Deutsch". */
  label: string;
  en_label: string;
  /** Marks the language as selected, regardless of the list's `value`. */
  isSelected?: boolean;
  /** Dims the language, and prevents the user from selecting it. */
  isDisabled?: boolean;
  /** If false, the user can't select the language, but it isn't dimmed. */
  isSelectable?: boolean;
}
