import { withRetries } from "../../../foundation/tasks/withRetries";
import { readUserInfo } from "../../auth/userInfo";
import type { ResponseMiddleware } from "../apiTypes";

/** Calls back when the server refuses the credential of the user who is signed in now. */
export function talvoranResponseLogoutMiddleware(logout: () => unknown): ResponseMiddleware {
  const middleware: ResponseMiddleware = async (result) => {
    if (result.response?.status !== 401) return result;
    // A late answer to an earlier sign-in must not end this one.
    const currentToken = (await withRetries(readUserInfo))?.auth?.refresh_token;
    const sentAuthorization = new Headers(result.options.headers).get("Authorization");
    if (currentToken && sentAuthorization === `Bearer ${currentToken}`) logout();
    return result;
  };
  middleware.displayName = "TalvoranResponseLogoutMiddleware";
  return middleware;
}
