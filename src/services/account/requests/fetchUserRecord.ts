import * as v from "valibot";
import { convertHexToString } from "../../../foundation/appConstants";
import type { AuthInfo, UserInfo } from "../../../foundation/native/stored/UserInfo";
import { PAYLOAD_HEADER } from "../../../foundation/protocol";
import type { ApiOutcome, ApiRequestOptions } from "../../api/apiTypes";
import { envelopeOf, optional, readable, responseWith } from "../../api/replies";
import { requestService } from "../../api/requestService";
import { withAuth } from "./withAuth";

const Platform = optional(v.looseObject({ completed: optional(v.boolean()) }));

const UserRecord = v.looseObject({
  user_id: optional(v.string()),
  email: optional(v.string()),
  client_user_id: optional(v.string()),
  created_at: optional(v.string()),
  locale: optional(v.string()),
  onboarding: optional(v.looseObject({ android: Platform, ios: Platform })),
  translation_settings: optional(
    v.looseObject({ target_languages: optional(v.array(v.string())) }),
  ),
  adjust_user_key: optional(v.string()),
  rsa_public_key: optional(v.string()),
});

const ask = (options: ApiRequestOptions = {}) =>
  requestService.fetch("/user/get_user_info", options, responseWith(readable(UserRecord)));

/** Nobody but a sign-in brings credentials. */
const withoutAuth = ({ auth: _, ...record }: UserInfo): UserInfo => record;

/** What the server knows of the account; null without an answer that can be used. */
export async function fetchUserRecord(): Promise<UserInfo | null> {
  const reply = await ask();
  return reply.success ? withoutAuth(reply.data.data) : null;
}

/**
 * The account that a sign-in leads to; null without an answer. The link only claims whose it
 * is: where the server does not know its credential, or knows it as somebody else's, it is refused.
 */
export async function fetchAccountOf(auth: AuthInfo): Promise<UserInfo | "refused" | null> {
  const reply = await ask(withAuth(auth));
  if (!reply.success) return isRefusal(reply) ? "refused" : null;
  const record = withoutAuth(reply.data.data);
  return !record.user_id || record.user_id === auth.user_id ? record : "refused";
}

/**
 * The signature holds the user's id. A phone that fails to sign is refused in the same way,
 * and whoever stands in between, such as a hotel's sign-in page, does not speak as the server does.
 */
function isRefusal({ response, data, options }: ApiOutcome): boolean {
  if (response?.status === 401) return true;
  const isSigned = new Headers(options.headers).has(convertHexToString(PAYLOAD_HEADER));
  return response?.status === 403 && isSigned && envelopeOf(data).status !== undefined;
}
