import { isTalvoranAPIUrl } from "../apiHost";
import type { ApiAuthInfo, RequestMiddleware } from "../apiTypes";

/** This one gets a new credential, so it goes without. */
const REFRESH_PATH = "/oauth/refresh_access_token";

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
    if (url.includes(REFRESH_PATH)) return options;
    const authInfo = await getAuthInfo();
    const known = authInfo
      ? { ...options, extraData: { ...options.extraData, authInfo } }
      : options;
    if (!(await isTalvoranAPIUrl(url))) return known;
    if (!authInfo?.token) {
      if (allowList.some((part) => url.includes(part))) return known;
      throw new Error("Please login");
    }
    const headers = new Headers(options.headers);
    if (!headers.has("Authorization")) headers.set("Authorization", `Bearer ${authInfo.token}`);
    return { ...known, headers };
  };
  middleware.displayName = "TalvoranRequestAuthMiddleware";
  return middleware;
}
