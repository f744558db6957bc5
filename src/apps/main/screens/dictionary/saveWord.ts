import type { UserDictionaryEntry } from "../../../../services/account/dictionary/fetchWords";
import { userDictionaryActions } from "../../../../services/account/dictionary/userDictionaryState";

/** Adds a word, or renames the given one; false when the server has refused it. */
export async function saveWord(term: string, word?: UserDictionaryEntry): Promise<boolean> {
  if (!word) return (await userDictionaryActions.addWord({ term })).success;
  if (term === word.term) return true;
  return (await userDictionaryActions.updateWord(word.user_dictionary_id, { term })).success;
}
