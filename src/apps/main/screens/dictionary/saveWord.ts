import type { UserDictionaryEntry } from "../../../../services/account/dictionary/fetchWords";
import { userDictionaryActions } from "../../../../services/account/dictionary/userDictionaryState";

/**
 * Adds `term` to the dictionary, or replaces the given `word` with it. Returns false if that fails.
 */
export async function saveWord(term: string, word?: UserDictionaryEntry): Promise<boolean> {
  if (!word) return (await userDictionaryActions.addWord({ term })).success;
  if (term === word.term) return true;
  return (await userDictionaryActions.updateWord(word.user_dictionary_id, { term })).success;
}
