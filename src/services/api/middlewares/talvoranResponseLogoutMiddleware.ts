import { withRetries } from "../../../foundation/tasks/withRetries";
import { readUserInfo } from "../../auth/userInfo";
import type { ResponseMiddleware } from "../apiTypes";
import { getResponseEnvelope } from "../responseSchemas";

/** Calls `logout` if the server rejects the current user's token. */
export function talvoranResponseLogoutMiddleware(logout: () => unknown): ResponseMiddleware {
  const middleware: ResponseMiddleware = async (result) => {
    // A gateway or captive portal may respond with this status as well, but without an envelope.
    const isFromServer = getResponseEnvelope(result.data).status !== undefined;
    if (result.response?.status !== 401 || !isFromServer) return result;
    // A late response to an earlier user's request must not sign out the current user.
    const currentToken = (await withRetries(readUserInfo))?.auth?.refresh_token;
    const sentAuthorization = new Headers(result.options.headers).get("Authorization");
    if (currentToken && sentAuthorization === `Bearer ${currentToken}`) logout();
    return result;
  };
  middleware.displayName = "TalvoranResponseLogoutMiddleware";
  return middleware;
}
