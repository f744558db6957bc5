import type { DictionaryWord, SignIn, Usage } from "./Accounts";
import { ApiError } from "./ApiError";
import type { Rule, ServerMessage } from "./Control";
import type { Backend } from "./calls";
import { isRecord, type JsonRecord } from "./json";
import { signInLink } from "./signInLink";

/** What an account is to look like; the rest stays as it is. */
export interface AccountWish {
  email: string;
  /** Laid over the user record. */
  user?: JsonRecord;
  usage?: Usage;
  /** So many submitted surveys. */
  surveys?: number;
  dictionary?: Pick<DictionaryWord, "term" | "auto">[];
}

export interface SignedIn extends SignIn {
  link: string;
}

/** Makes or changes an account and signs it in. */
export function signInAs({ accounts }: Backend, wish: AccountWish): SignedIn {
  const signIn = accounts.signIn(wish.email);
  const id = signIn.user_id;
  if (wish.user) accounts.changeUserRecord(id, wish.user);
  if (wish.usage) accounts.setUsage(id, wish.usage);
  if (wish.surveys !== undefined) {
    accounts.deleteSurveys(id);
    for (let count = 0; count < wish.surveys; count++) {
      accounts.addSurvey(id, "onboarding_survey", null);
    }
  }
  if (wish.dictionary) {
    for (const word of accounts.dictionary(id)) accounts.deleteWord(id, word.user_dictionary_id);
    for (const word of wish.dictionary) accounts.addWord(id, word.term, word.auto);
  }
  return { ...signIn, link: signInLink(signIn) };
}

type ControlPath = (backend: Backend, body: JsonRecord, query: URLSearchParams) => unknown;

/** The switches for development and tests. They trust whoever uses them. */
export const CONTROL_PATHS: Record<string, ControlPath> = {
  "POST /_control/account": (backend, body) => signInAs(backend, body as unknown as AccountWish),

  "POST /_control/sign-out": ({ accounts }, body) => accounts.signOut(accountOf(accounts, body)),

  "POST /_control/keyboard-settings": ({ accounts }, body) => {
    const { keyboard_settings: settings } = body;
    if (!isRecord(settings)) throw new ApiError(400, "keyboard_settings is missing.");
    accounts.setKeyboardSettings(accountOf(accounts, body), settings);
  },

  "POST /_control/onboarding-texts": ({ control }, body) => {
    control.onboardingTexts = body;
  },

  "POST /_control/clock": ({ control }, body) => {
    control.shift = Number(body.shift) || 0;
  },

  "POST /_control/rule": ({ control }, body) => {
    if (typeof body.path !== "string") throw new ApiError(400, "path is missing.");
    control.addRule(body as unknown as Rule);
  },

  "POST /_control/send": ({ accounts, sockets }, body) =>
    sockets.send(accountOf(accounts, body), body.messages as ServerMessage[]),

  "POST /_control/close": ({ accounts, sockets }, body) =>
    sockets.close(
      accountOf(accounts, body),
      body.code as number | undefined,
      body.reason as string | undefined,
    ),

  "GET /_control/log": ({ control }, _body, query) => control.log(Number(query.get("since"))),

  "POST /_control/reset": ({ accounts, control }) => {
    control.reset();
    accounts.deleteAll();
  },
};

function accountOf(accounts: Backend["accounts"], { email }: JsonRecord): string {
  const account = accounts.find(String(email));
  if (!account) throw new ApiError(400, "There is no account with this e-mail address.");
  return account;
}
