import { isTalvoranAPIUrl } from "../apiHost";
import type { ApiAuthInfo, RequestMiddleware } from "../apiTypes";

/** This one gets a new credential, so it goes without. */
const TOKEN_REFRESH_PATH = "/oauth/refresh_access_token";

/**
 * Puts the user's credential on a request. Without one only addresses that
 * contain a part of the allow list go out.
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
