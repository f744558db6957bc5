import type { AuthInfo } from "../../../foundation/native/stored/UserInfo";
import { isServerResponse } from "../../api/isServerResponse";
import { requestService } from "../../api/requestService";
import { createAuthRequestOptions } from "./createAuthRequestOptions";

/**
 * Whether the server accepts the token in `auth` (not necessarily the current session's). Undefined
 * if the request fails for any reason other than a 401 from the server.
 */
export async function isTokenAccepted(auth: AuthInfo): Promise<boolean | undefined> {
  const result = await requestService.fetch("/user/get_user_info", createAuthRequestOptions(auth));
  if (result.success) return true;
  return result.response?.status === 401 && isServerResponse(result) ? false : undefined;
}
