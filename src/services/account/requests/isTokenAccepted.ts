import type { AuthInfo } from "../../../foundation/native/stored/UserInfo";
import { requestService } from "../../api/requestService";
import { withAuth } from "./withAuth";

/**
 * Whether the server accepts the token of this sign-in, which needn't be the current one. Undefined
 * if the server doesn't say.
 */
export async function isTokenAccepted(auth: AuthInfo): Promise<boolean | undefined> {
  const { success, response } = await requestService.fetch("/user/get_user_info", withAuth(auth));
  if (success) return true;
  return response?.status === 401 ? false : undefined;
}
