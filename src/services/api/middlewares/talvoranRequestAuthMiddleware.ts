import { isTalvoranAPIUrl } from "../apiHost";
import type { ApiAuthInfo, RequestMiddleware } from "../apiTypes";

/** This request fetches a new token, so it is sent without the old token. */
const TOKEN_REFRESH_PATH = "/oauth/refresh_access_token";

/**
 * Adds the user's token to API requests. If there is no token, rejects the request unless its URL
 * contains an entry of `allowList`.
 */
export function talvoranRequestAuthMiddleware(
  getAuthInfo: () => Promise<ApiAuthInfo | null>,
  allowList: string[] = [],
): RequestMiddleware {
  const middleware: RequestMiddleware = async (options) => {
    const { url = "" } = options;
    if (url.includes(TOKEN_REFRESH_PATH)) return options;
    const authInfo = await getAuthInfo();
    const optionsWithAuth = authInfo
      ? { ...options, extraData: { ...options.extraData, authInfo } }
      : options;
    if (!(await isTalvoranAPIUrl(url))) return optionsWithAuth;
    if (!authInfo?.token) {
      if (allowList.some((part) => url.includes(part))) return optionsWithAuth;
      throw new Error("Please login");
    }
    const headers = new Headers(options.headers);
    if (!headers.has("Authorization")) headers.set("Authorization", `Bearer ${authInfo.token}`);
    return { ...optionsWithAuth, headers };
  };
  middleware.displayName = "TalvoranRequestAuthMiddleware";
  return middleware;
}
