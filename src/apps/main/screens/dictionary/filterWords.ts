import type { UserDictionaryEntry } from "../../../../services/account/dictionary/fetchWords";

/** Words that the server has added by itself, those that their owner has, or both. */
export type WordFilter = "all" | "auto" | "manually";

export const filterWords = (words: UserDictionaryEntry[], filter: WordFilter) =>
  filter === "all" ? words : words.filter(({ auto }) => (auto === true) === (filter === "auto"));
