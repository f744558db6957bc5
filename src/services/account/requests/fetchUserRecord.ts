import * as v from "valibot";
import { convertHexToString } from "../../../foundation/appConstants";
import type { AuthInfo, UserInfo } from "../../../foundation/native/stored/UserInfo";
import { PAYLOAD_HEADER } from "../../../foundation/protocol";
import type { ApiRequestOptions, RawApiResult } from "../../api/apiTypes";
import { isServerResponse } from "../../api/isServerResponse";
import { requestService } from "../../api/requestService";
import {
  createResponseSchema,
  dropInvalidEntries,
  optionalOrNull,
} from "../../api/responseSchemas";
import { createAuthRequestOptions } from "./createAuthRequestOptions";

const PlatformOnboardingSchema = optionalOrNull(
  v.looseObject({ completed: optionalOrNull(v.boolean()) }),
);

const UserRecordSchema = v.looseObject({
  user_id: optionalOrNull(v.string()),
  email: optionalOrNull(v.string()),
  client_user_id: optionalOrNull(v.string()),
  created_at: optionalOrNull(v.string()),
  locale: optionalOrNull(v.string()),
  onboarding: optionalOrNull(
    v.looseObject({ android: PlatformOnboardingSchema, ios: PlatformOnboardingSchema }),
  ),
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
    createResponseSchema(dropInvalidEntries(UserRecordSchema)),
  );

/** Removes credentials from the server's response, because only a sign-in may set them. */
const omitAuth = ({ auth: _, ...record }: UserInfo): UserInfo => record;

/** Fetches the user's account data. Returns null if there is no valid response. */
export async function fetchUserRecord(): Promise<UserInfo | null> {
  const response = await requestUserRecord();
  return response.success ? omitAuth(response.data.data) : null;
}

/**
 * Fetches the account for the credentials in a sign-in link. Returns null if there is no valid
 * response. Links can be forged, so the result is "refused" if the server rejects the credentials,
 * or if the token belongs to another user.
 */
export async function fetchAccountWithAuth(auth: AuthInfo): Promise<UserInfo | "refused" | null> {
  const response = await requestUserRecord(createAuthRequestOptions(auth));
  if (!response.success) return isAuthRejected(response) ? "refused" : null;
  const record = omitAuth(response.data.data);
  return !record.user_id || record.user_id === auth.user_id ? record : "refused";
}

/**
 * Whether the server has rejected the user's token (status 401) or user ID (status 403, because the
 * request's signature contains the ID). A 403 doesn't count if the request wasn't signed.
 */
function isAuthRejected(result: RawApiResult): boolean {
  if (!isServerResponse(result)) return false;
  const { response, options } = result;
  const isSigned = new Headers(options.headers).has(convertHexToString(PAYLOAD_HEADER));
  return response?.status === 401 || (response?.status === 403 && isSigned);
}
