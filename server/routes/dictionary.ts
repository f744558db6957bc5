import type { Accounts } from "../Accounts";
import { ApiError } from "../ApiError";
import type { JsonRecord } from "../json";
import { type Routes, requireString } from "../RouteHandler";

const MAX_TERM_LENGTH = 60;

export const DICTIONARY_ROUTES: Routes = {
  "GET /user/dictionary/list": ({ accounts }, { accountId }) => ({
    data: { words: accounts.getDictionary(accountId) },
  }),

  "POST /user/dictionary/add": ({ accounts }, { accountId, body }) => {
    accounts.addWord(accountId, parseNewTerm(accounts, accountId, body));
    return {};
  },

  "POST /user/dictionary/update": ({ accounts }, { accountId, body }) => {
    const id = requireString(body, "user_dictionary_id");
    const term = parseNewTerm(accounts, accountId, body, id);
    if (!accounts.updateWord(accountId, id, term)) throw createUnknownWordError();
    return {};
  },

  "POST /user/dictionary/delete": ({ accounts }, { accountId, body }) => {
    if (!accounts.deleteWord(accountId, requireString(body, "user_dictionary_id")))
      throw createUnknownWordError();
    return {};
  },
};

/**
 * Returns the dictionary word in a request. Throws if the word is empty, too long, or already in
 * the dictionary. If the word replaces another one, `replacedId` is the ID of the old word.
 */
function parseNewTerm(
  accounts: Accounts,
  accountId: string,
  body: JsonRecord,
  replacedId?: string,
): string {
  const term = requireString(body, "term").trim();
  if (!term) throw new ApiError(400, "Enter a word first.");
  if (term.length > MAX_TERM_LENGTH) {
    throw new ApiError(400, `A word can have at most ${MAX_TERM_LENGTH} characters.`);
  }
  const otherWords = accounts
    .getDictionary(accountId)
    .filter((word) => word.user_dictionary_id !== replacedId);
  if (otherWords.some((word) => word.term === term)) {
    throw new ApiError(400, "This word is in your dictionary already.");
  }
  return term;
}

const createUnknownWordError = () =>
  new ApiError(400, "This word is no longer in your dictionary.");
