import { requestService } from "../../api/requestService";
import { fetchWords, type UserDictionaryEntry } from "./fetchWords";

type WordId = UserDictionaryEntry["user_dictionary_id"];

const sendDictionaryChange = (path: string, params: Record<string, unknown>) =>
  requestService.fetch(`/user/dictionary/${path}`, { method: "POST", params });

/** The user's dictionary: words, such as names, whose spelling the server uses in transcripts. */
export const userDictionaryService = {
  getAllWords: fetchWords,
  addWord: (word: { term: string }) => sendDictionaryChange("add", word),
  updateWord: (user_dictionary_id: WordId, fields: { term: string }) =>
    sendDictionaryChange("update", { user_dictionary_id, ...fields }),
  deleteWord: (user_dictionary_id: WordId) =>
    sendDictionaryChange("delete", { user_dictionary_id }),
};
