import type { AuthInfo } from "../../../foundation/native/stored/UserInfo";
import { requestService } from "../../api/requestService";

/** Whether the server takes this credential, whoever is signed in by now. Undefined without an answer. */
export async function isAccountKnown(auth: AuthInfo): Promise<boolean | undefined> {
  const { user_id: userId, refresh_token: token } = auth;
  const { success, response } = await requestService.fetch("/user/get_user_info", {
    headers: { Authorization: `Bearer ${token}` },
    extraData: { authInfo: { userId, token } },
    disableMiddlewares: ["TalvoranRequestAuthMiddleware"],
  });
  if (success) return true;
  return response?.status === 401 ? false : undefined;
}
