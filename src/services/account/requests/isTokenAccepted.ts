import type { AuthInfo } from "../../../foundation/native/stored/UserInfo";
import { requestService } from "../../api/requestService";
import { createAuthRequestOptions } from "./createAuthRequestOptions";

/**
 * Whether the server accepts the token in `auth` (not necessarily the current session's). Undefined
 * if the request fails for any reason other than a 401.
 */
export async function isTokenAccepted(auth: AuthInfo): Promise<boolean | undefined> {
  const { success, response } = await requestService.fetch(
    "/user/get_user_info",
    createAuthRequestOptions(auth),
  );
  if (success) return true;
  return response?.status === 401 ? false : undefined;
}
