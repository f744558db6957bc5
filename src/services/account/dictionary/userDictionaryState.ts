import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { t } from "../../../i18n/i18n";
import { GlobalToast } from "../../../ui/overlays/GlobalToast";
import type { ApiResult } from "../../api/apiTypes";
import { networkInfoService } from "../../api/networkInfoService";
import { createAuthGuard } from "../../auth/authChanges";
import { createPerUserStore } from "../../auth/createPerUserStore";
import type { UserDictionaryEntry } from "./fetchWords";
import { userDictionaryService } from "./userDictionaryService";

type WordId = UserDictionaryEntry["user_dictionary_id"];

interface UserDictionaryState {
  /** The list shows that it is being read. */
  loading: boolean;
  /** There has been an answer: without one an empty list tells nothing. */
  hasLoaded: boolean;
  /** In the server's order. */
  data: UserDictionaryEntry[];
}

export const useUserDictionaryState = createPerUserStore<UserDictionaryState>({
  loading: false,
  hasLoaded: false,
  data: [],
});

const { getState, setState } = useUserDictionaryState;
let lastLoadId = 0;

async function getAllWords(
  options: { category?: string; disableLoading?: boolean } = {},
): Promise<void> {
  if (getState().loading) return;
  const loadId = ++lastLoadId;
  const isSameAuth = createAuthGuard();
  if (!options.disableLoading) setState({ loading: true });
  const result = await userDictionaryService.getAllWords(options.category);
  // Only the last one begun knows of every change.
  if (loadId !== lastLoadId || !isSameAuth()) return;
  setState({ loading: false, hasLoaded: result.success || getState().hasLoaded });
  if (!result.success) {
    // Without a network, the Home page and an empty list say so themselves.
    const isAskedFor = getState().hasLoaded && !options.disableLoading;
    if (isAskedFor || networkInfoService.isNetworkConnected) GlobalToast.error(result.message);
  } else if (result.data.data?.words)
    setState({ data: keepUnchangedWords(result.data.data.words) });
}

/** A list redraws only what is a new object, and most words stay as they were. */
function keepUnchangedWords(words: UserDictionaryEntry[]): UserDictionaryEntry[] {
  const currentWords = new Map(getState().data.map((word) => [word.user_dictionary_id, word]));
  return words.map((word) => {
    const currentWord = currentWords.get(word.user_dictionary_id);
    return currentWord?.term === word.term && currentWord.auto === word.auto ? currentWord : word;
  });
}

/** Once the server has taken the change, the list shows it and is read anew. */
async function applyChange(request: Promise<ApiResult>, onSuccess: () => void): Promise<ApiResult> {
  const isSameAuth = createAuthGuard();
  const result = await request;
  if (!isSameAuth()) return result;
  if (!result.success) {
    GlobalToast.error(result.message);
    return result;
  }
  onSuccess();
  // A load that is under way was begun before it.
  setState({ loading: false });
  fireAndForget(getAllWords());
  return result;
}

export const userDictionaryActions = {
  getAllWords,

  addWord: (word: { term: string }) =>
    applyChange(userDictionaryService.addWord(word), () => {
      GlobalToast.success(t("dictionary__add__success", { TERM: word.term }));
    }),

  updateWord: (id: WordId, fields: { term: string }) =>
    applyChange(userDictionaryService.updateWord(id, fields), () => {
      GlobalToast.success(t("dictionary__update__success", { TERM: fields.term }));
      const data = getState().data.map((word) =>
        word.user_dictionary_id === id ? { ...word, ...fields } : word,
      );
      setState({ data });
    }),

  deleteWord: (id: WordId) =>
    applyChange(userDictionaryService.deleteWord(id), () => {
      const word = getState().data.find(({ user_dictionary_id }) => user_dictionary_id === id);
      if (!word) return;
      GlobalToast.success(t("dictionary__delete__success", { TERM: word.term }));
      setState({ data: getState().data.filter((entry) => entry.user_dictionary_id !== id) });
    }),
};
