import type { AuthInfo } from "../../../foundation/native/stored/UserInfo";
import { requestService } from "../../api/requestService";
import { inNameOf } from "./inNameOf";

/** Whether the server takes this credential, whoever is signed in by now. Undefined without an answer. */
export async function isAccountKnown(auth: AuthInfo): Promise<boolean | undefined> {
  const { success, response } = await requestService.fetch("/user/get_user_info", inNameOf(auth));
  if (success) return true;
  return response?.status === 401 ? false : undefined;
}
