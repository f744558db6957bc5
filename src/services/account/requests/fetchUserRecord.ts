import * as v from "valibot";
import { convertHexToString } from "../../../foundation/appConstants";
import type { AuthInfo, UserInfo } from "../../../foundation/native/stored/UserInfo";
import { PAYLOAD_HEADER } from "../../../foundation/protocol";
import type { ApiRequestOptions, RawApiResult } from "../../api/apiTypes";
import { requestService } from "../../api/requestService";
import {
  dropInvalidEntries,
  getResponseEnvelope,
  optionalOrNull,
  responseWith,
} from "../../api/responseSchemas";
import { withAuth } from "./withAuth";

const PlatformSchema = optionalOrNull(v.looseObject({ completed: optionalOrNull(v.boolean()) }));

const UserRecordSchema = v.looseObject({
  user_id: optionalOrNull(v.string()),
  email: optionalOrNull(v.string()),
  client_user_id: optionalOrNull(v.string()),
  created_at: optionalOrNull(v.string()),
  locale: optionalOrNull(v.string()),
  onboarding: optionalOrNull(v.looseObject({ android: PlatformSchema, ios: PlatformSchema })),
  translation_settings: optionalOrNull(
    v.looseObject({ target_languages: optionalOrNull(v.array(v.string())) }),
  ),
  adjust_user_key: optionalOrNull(v.string()),
  rsa_public_key: optionalOrNull(v.string()),
});

const requestUserRecord = (options: ApiRequestOptions = {}) =>
  requestService.fetch(
    "/user/get_user_info",
    options,
    responseWith(dropInvalidEntries(UserRecordSchema)),
  );

/** Nobody but a sign-in brings credentials. */
const omitAuth = ({ auth: _, ...record }: UserInfo): UserInfo => record;

/** What the server knows of the account; null without an answer that can be used. */
export async function fetchUserRecord(): Promise<UserInfo | null> {
  const response = await requestUserRecord();
  return response.success ? omitAuth(response.data.data) : null;
}

/**
 * The account that a sign-in leads to; null without an answer. The link only claims whose it
 * is: where the server does not know its credential, or knows it as somebody else's, it is refused.
 */
export async function fetchAccountWithAuth(auth: AuthInfo): Promise<UserInfo | "refused" | null> {
  const response = await requestUserRecord(withAuth(auth));
  if (!response.success) return isAuthRejected(response) ? "refused" : null;
  const record = omitAuth(response.data.data);
  return !record.user_id || record.user_id === auth.user_id ? record : "refused";
}

/**
 * The signature holds the user's id. A phone that fails to sign is refused in the same way,
 * and whoever stands in between, such as a hotel's sign-in page, does not speak as the server does.
 */
function isAuthRejected({ response, data, options }: RawApiResult): boolean {
  if (response?.status === 401) return true;
  const isSigned = new Headers(options.headers).has(convertHexToString(PAYLOAD_HEADER));
  return response?.status === 403 && isSigned && getResponseEnvelope(data).status !== undefined;
}
