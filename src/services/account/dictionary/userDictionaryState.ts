import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { t } from "../../../i18n/i18n";
import { GlobalToast } from "../../../ui/overlays/GlobalToast";
import type { ApiResult } from "../../api/apiTypes";
import { networkInfoService } from "../../api/networkInfoService";
import { createPerUserStore } from "../../auth/accountStore";
import { createAuthGuard } from "../../auth/authChanges";
import type { UserDictionaryEntry } from "./fetchWords";
import { userDictionaryService } from "./userDictionaryService";

type WordId = UserDictionaryEntry["user_dictionary_id"];

interface UserDictionaryState {
  /** The list shows that it is being read. */
  loading: boolean;
  /** There has been an answer: without one an empty list tells nothing. */
  isKnown: boolean;
  /** In the server's order. */
  data: UserDictionaryEntry[];
}

export const useUserDictionaryState = createPerUserStore<UserDictionaryState>({
  loading: false,
  isKnown: false,
  data: [],
});

const { getState, setState } = useUserDictionaryState;
let loads = 0;

async function getAllWords(
  options: { category?: string; disableLoading?: boolean } = {},
): Promise<void> {
  if (getState().loading) return;
  const load = ++loads;
  const isSamePerson = createAuthGuard();
  if (!options.disableLoading) setState({ loading: true });
  const result = await userDictionaryService.getAllWords(options.category);
  // Only the last one begun knows of every change.
  if (load !== loads || !isSamePerson()) return;
  setState({ loading: false, isKnown: result.success || getState().isKnown });
  if (!result.success) {
    // Without a network, the Home page and an empty list say so themselves.
    const isAskedFor = getState().isKnown && !options.disableLoading;
    if (isAskedFor || networkInfoService.isNetworkConnected) GlobalToast.error(result.message);
  } else if (result.data.data?.words) setState({ data: renewed(result.data.data.words) });
}

/** A list redraws only what is a new object, and most words stay as they were. */
function renewed(words: UserDictionaryEntry[]): UserDictionaryEntry[] {
  const known = new Map(getState().data.map((word) => [word.user_dictionary_id, word]));
  return words.map((word) => {
    const before = known.get(word.user_dictionary_id);
    return before?.term === word.term && before.auto === word.auto ? before : word;
  });
}

/** Once the server has taken the change, the list shows it and is read anew. */
async function change(request: Promise<ApiResult>, show: () => void): Promise<ApiResult> {
  const isSamePerson = createAuthGuard();
  const result = await request;
  if (!isSamePerson()) return result;
  if (!result.success) {
    GlobalToast.error(result.message);
    return result;
  }
  show();
  // A load that is under way was begun before it.
  setState({ loading: false });
  fireAndForget(getAllWords());
  return result;
}

export const userDictionaryActions = {
  getAllWords,

  addWord: (word: { term: string }) =>
    change(userDictionaryService.addWord(word), () => {
      GlobalToast.success(t("dictionary__add__success", { TERM: word.term }));
    }),

  updateWord: (id: WordId, fields: { term: string }) =>
    change(userDictionaryService.updateWord(id, fields), () => {
      GlobalToast.success(t("dictionary__update__success", { TERM: fields.term }));
      const data = getState().data.map((word) =>
        word.user_dictionary_id === id ? { ...word, ...fields } : word,
      );
      setState({ data });
    }),

  deleteWord: (id: WordId) =>
    change(userDictionaryService.deleteWord(id), () => {
      const word = getState().data.find(({ user_dictionary_id }) => user_dictionary_id === id);
      if (!word) return;
      GlobalToast.success(t("dictionary__delete__success", { TERM: word.term }));
      setState({ data: getState().data.filter((each) => each.user_dictionary_id !== id) });
    }),
};
