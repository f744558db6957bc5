import type { Accounts } from "../Accounts";
import { ApiError } from "../ApiError";
import { type Paths, textIn } from "../calls";
import type { JsonRecord } from "../json";

const LONGEST_TERM = 60;

export const DICTIONARY_PATHS: Paths = {
  "GET /user/dictionary/list": ({ accounts }, { account }) => ({
    data: { words: accounts.dictionary(account) },
  }),

  "POST /user/dictionary/add": ({ accounts }, { account, body }) => {
    accounts.addWord(account, newTerm(accounts, account, body));
    return {};
  },

  "POST /user/dictionary/update": ({ accounts }, { account, body }) => {
    const id = textIn(body, "user_dictionary_id");
    const term = newTerm(accounts, account, body, id);
    if (!accounts.changeWord(account, id, term)) throw unknownWord();
    return {};
  },

  "POST /user/dictionary/delete": ({ accounts }, { account, body }) => {
    if (!accounts.deleteWord(account, textIn(body, "user_dictionary_id"))) throw unknownWord();
    return {};
  },
};

/** The term of a request, when the dictionary can take it in place of the word `id`. */
function newTerm(accounts: Accounts, account: string, body: JsonRecord, id?: string): string {
  const term = textIn(body, "term").trim();
  if (!term) throw new ApiError(400, "Enter a word first.");
  if (term.length > LONGEST_TERM) {
    throw new ApiError(400, `A word can have ${LONGEST_TERM} characters at most.`);
  }
  const others = accounts.dictionary(account).filter((word) => word.user_dictionary_id !== id);
  if (others.some((word) => word.term === term)) {
    throw new ApiError(400, "This word is in your dictionary already.");
  }
  return term;
}

const unknownWord = () => new ApiError(400, "This word is no longer in your dictionary.");
