import type { Credentials, DictionaryWord, UsageStatistics } from "./Accounts";
import { ApiError } from "./ApiError";
import { createSignInLink } from "./createSignInLink";
import { isRecord, type JsonRecord } from "./json";
import type { ServerServices } from "./RouteHandler";
import type { ResponseRule, ServerMessage } from "./ServerControl";

/** Test data for an account. Omitted properties stay unchanged. */
export interface TestAccountOptions {
  email: string;
  /** Changes to the user record. */
  user?: JsonRecord;
  usage?: UsageStatistics;
  /** The number of surveys that the user has submitted. */
  surveys?: number;
  dictionary?: Pick<DictionaryWord, "term" | "auto">[];
}

export interface SignInResult extends Credentials {
  link: string;
}

/** Signs in to an account and sets its test data. Creates the account if necessary. */
export function signInAs({ accounts }: ServerServices, options: TestAccountOptions): SignInResult {
  const credentials = accounts.signIn(options.email);
  const id = credentials.user_id;
  if (options.user) accounts.updateUserRecord(id, options.user);
  if (options.usage) accounts.setUsage(id, options.usage);
  if (options.surveys !== undefined) {
    accounts.deleteSurveys(id);
    for (let count = 0; count < options.surveys; count++) {
      accounts.addSurvey(id, "onboarding_survey", null);
    }
  }
  if (options.dictionary) {
    for (const word of accounts.getDictionary(id)) accounts.deleteWord(id, word.user_dictionary_id);
    for (const word of options.dictionary) accounts.addWord(id, word.term, word.auto);
  }
  return { ...credentials, link: createSignInLink(credentials) };
}

type ControlRouteHandler = (
  services: ServerServices,
  body: JsonRecord,
  query: URLSearchParams,
) => unknown;

/**
 * Routes through which tests and developers control the server. They require no sign-in and hardly
 * validate their input.
 */
export const CONTROL_ROUTES: Record<string, ControlRouteHandler> = {
  "POST /_control/account": (services, body) =>
    signInAs(services, body as unknown as TestAccountOptions),

  "POST /_control/sign-out": ({ accounts }, body) =>
    accounts.signOut(requireAccountId(accounts, body)),

  "POST /_control/keyboard-settings": ({ accounts }, body) => {
    const { keyboard_settings: settings } = body;
    if (!isRecord(settings)) throw new ApiError(400, "keyboard_settings is missing.");
    accounts.setKeyboardSettings(requireAccountId(accounts, body), settings);
  },

  "POST /_control/onboarding-texts": ({ control }, body) => {
    control.onboardingTexts = body;
  },

  "POST /_control/clock": ({ control }, body) => {
    control.clockOffsetMs = Number(body.shift) || 0;
  },

  "POST /_control/rule": ({ control }, body) => {
    if (typeof body.path !== "string") throw new ApiError(400, "path is missing.");
    control.addRule(body as unknown as ResponseRule);
  },

  "POST /_control/send": ({ accounts, sockets }, body) =>
    sockets.sendMessages(requireAccountId(accounts, body), body.messages as ServerMessage[]),

  "POST /_control/close": ({ accounts, sockets }, body) =>
    sockets.closeConnections(
      requireAccountId(accounts, body),
      body.code as number | undefined,
      body.reason as string | undefined,
    ),

  "GET /_control/log": ({ control }, _body, query) => control.getLog(Number(query.get("since"))),

  "POST /_control/reset": ({ accounts, control }) => {
    control.resetToDefaults();
    accounts.deleteAll();
  },
};

function requireAccountId(accounts: ServerServices["accounts"], { email }: JsonRecord): string {
  const accountId = accounts.findIdByEmail(String(email));
  if (!accountId) throw new ApiError(400, "There is no account with this e-mail address.");
  return accountId;
}
