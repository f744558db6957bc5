import { withRetries } from "../../../foundation/tasks/withRetries";
import { readUserInfo } from "../../auth/userInfo";
import type { ResponseMiddleware } from "../apiTypes";
import { isServerResponse } from "../isServerResponse";

/** Signs the user out if the server rejects the current token. */
export function talvoranResponseLogoutMiddleware(logout: () => unknown): ResponseMiddleware {
  const middleware: ResponseMiddleware = async (result) => {
    if (result.response?.status !== 401 || !isServerResponse(result)) return result;
    // A late response to a previous user's request must not sign out the current user.
    const currentToken = (await withRetries(readUserInfo))?.auth?.refresh_token;
    const sentAuthorization = new Headers(result.options.headers).get("Authorization");
    if (currentToken && sentAuthorization === `Bearer ${currentToken}`) logout();
    return result;
  };
  middleware.displayName = "TalvoranResponseLogoutMiddleware";
  return middleware;
}
