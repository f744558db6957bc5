import type { UserDictionaryEntry } from "../../../../services/account/dictionary/fetchWords";

/**
 * Which words are displayed: all, those that the server has added automatically, or those that the
 * user has added.
 */
export type WordFilter = "all" | "auto" | "manually";

export const filterWords = (words: UserDictionaryEntry[], filter: WordFilter) =>
  filter === "all" ? words : words.filter(({ auto }) => (auto === true) === (filter === "auto"));
