import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { t } from "../../../i18n/i18n";
import { GlobalToast } from "../../../ui/overlays/GlobalToast";
import type { ApiResult } from "../../api/apiTypes";
import { networkInfoService } from "../../api/networkInfoService";
import { createSameAuthCheck } from "../../auth/authChanges";
import { createPerUserStore } from "../../auth/createPerUserStore";
import type { UserDictionaryEntry } from "./fetchWords";
import { userDictionaryService } from "./userDictionaryService";

type WordId = UserDictionaryEntry["user_dictionary_id"];

interface UserDictionaryState {
  /** Whether the list shows a loading indicator. */
  loading: boolean;
  /**
   * Whether the words have loaded at least once. Before that, an empty list doesn't mean that the
   * dictionary is empty.
   */
  hasLoaded: boolean;
  /** The words, in the order in which the server returns them. */
  data: UserDictionaryEntry[];
}

export const useUserDictionaryState = createPerUserStore<UserDictionaryState>({
  loading: false,
  hasLoaded: false,
  data: [],
});

const { getState, setState } = useUserDictionaryState;
let lastLoadId = 0;

interface LoadOptions {
  category?: string;
  /** Whether to load the words without showing the loading indicator. */
  disableLoading?: boolean;
  hidesErrors?: boolean;
}

async function getAllWords(options: LoadOptions = {}): Promise<void> {
  if (getState().loading) return;
  const loadId = ++lastLoadId;
  const isSameAuth = createSameAuthCheck();
  if (!options.disableLoading) setState({ loading: true });
  const result = await userDictionaryService.getAllWords(options.category);
  // Ignore the response if a newer request has been sent, because it may lack recent changes.
  if (loadId !== lastLoadId || !isSameAuth()) return;
  setState({ loading: false, hasLoaded: result.success || getState().hasLoaded });
  if (!result.success) {
    if (options.hidesErrors) return;
    // When offline, show an error only if the user reloads a loaded list. Otherwise, the Home
    // screen and the empty list already say that the device is offline.
    const isUserReload = getState().hasLoaded && !options.disableLoading;
    if (isUserReload || networkInfoService.isNetworkConnected) GlobalToast.error(result.message);
  } else if (result.data.data?.words)
    setState({ data: reuseUnchangedWordObjects(result.data.data.words) });
}

/** Reuses the objects of unchanged words, so that the list re-renders only the changed ones. */
function reuseUnchangedWordObjects(words: UserDictionaryEntry[]): UserDictionaryEntry[] {
  const currentWords = new Map(getState().data.map((word) => [word.user_dictionary_id, word]));
  return words.map((word) => {
    const currentWord = currentWords.get(word.user_dictionary_id);
    return currentWord?.term === word.term && currentWord.auto === word.auto ? currentWord : word;
  });
}

/**
 * Waits for the server's response to a change, then reloads the list. Calls `onSuccess` if the
 * server has accepted the change. Otherwise, shows the error.
 */
async function applyDictionaryChange(
  request: Promise<ApiResult>,
  onSuccess: () => void,
): Promise<ApiResult> {
  const isSameAuth = createSameAuthCheck();
  const result = await request;
  if (!isSameAuth()) return result;
  if (!result.success) {
    GlobalToast.error(result.message);
    // The server may have made the change although its response was lost.
    fireAndForget(getAllWords({ disableLoading: true, hidesErrors: true }));
    return result;
  }
  onSuccess();
  // Reset `loading`, because `getAllWords()` does nothing while it is true.
  setState({ loading: false });
  fireAndForget(getAllWords());
  return result;
}

export const userDictionaryActions = {
  getAllWords,

  addWord: (word: { term: string }) =>
    applyDictionaryChange(userDictionaryService.addWord(word), () => {
      GlobalToast.success(t("dictionary__add__success", { TERM: word.term }));
    }),

  updateWord: (id: WordId, fields: { term: string }) =>
    applyDictionaryChange(userDictionaryService.updateWord(id, fields), () => {
      GlobalToast.success(t("dictionary__update__success", { TERM: fields.term }));
      const data = getState().data.map((word) =>
        word.user_dictionary_id === id ? { ...word, ...fields } : word,
      );
      setState({ data });
    }),

  deleteWord: (id: WordId) =>
    applyDictionaryChange(userDictionaryService.deleteWord(id), () => {
      const word = getState().data.find(({ user_dictionary_id }) => user_dictionary_id === id);
      if (!word) return;
      GlobalToast.success(t("dictionary__delete__success", { TERM: word.term }));
      setState({ data: getState().data.filter((entry) => entry.user_dictionary_id !== id) });
    }),
};
