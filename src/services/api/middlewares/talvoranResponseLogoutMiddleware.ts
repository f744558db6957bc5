import { withRetries } from "../../../foundation/tasks/withRetries";
import { readUserInfo } from "../../auth/userInfo";
import type { ResponseMiddleware } from "../apiTypes";
import { getResponseEnvelope } from "../responseSchemas";

/** Signs the user out if the server rejects the current token. */
export function talvoranResponseLogoutMiddleware(logout: () => unknown): ResponseMiddleware {
  const middleware: ResponseMiddleware = async (result) => {
    // Gateways and captive portals may respond with status 401 as well, but their responses have no
    // `status` in the body.
    const isFromServer = getResponseEnvelope(result.data).status !== undefined;
    if (result.response?.status !== 401 || !isFromServer) return result;
    // A late response to a previous user's request must not sign out the current user.
    const currentToken = (await withRetries(readUserInfo))?.auth?.refresh_token;
    const sentAuthorization = new Headers(result.options.headers).get("Authorization");
    if (currentToken && sentAuthorization === `Bearer ${currentToken}`) logout();
    return result;
  };
  middleware.displayName = "TalvoranResponseLogoutMiddleware";
  return middleware;
}
