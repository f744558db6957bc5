import type { AuthInfo } from "../../../foundation/native/stored/UserInfo";
import { requestService } from "../../api/requestService";
import { withAuth } from "./withAuth";

/** Whether the server takes this credential, whoever is signed in by now. Undefined without an answer. */
export async function isTokenAccepted(auth: AuthInfo): Promise<boolean | undefined> {
  const { success, response } = await requestService.fetch("/user/get_user_info", withAuth(auth));
  if (success) return true;
  return response?.status === 401 ? false : undefined;
}
