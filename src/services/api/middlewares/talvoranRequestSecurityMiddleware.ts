import { isTalvoranAPIUrl } from "../apiHost";
import type { RequestMiddleware } from "../apiTypes";
import { securityService } from "../securityService";

/**
 * Signs API requests. Must run last, because the signature includes the user's ID, which
 * `talvoranRequestAuthMiddleware` adds.
 */
export function talvoranRequestSecurityMiddleware(): RequestMiddleware {
  const middleware: RequestMiddleware = async (options) => {
    const { url = "", fromUrl } = options;
    if (!(await isTalvoranAPIUrl(url))) return options;
    const headers = await securityService.getAPIEncryptHeaders(url, options, fromUrl);
    return { ...options, headers };
  };
  middleware.displayName = "TalvoranRequestSecurityMiddleware";
  middleware.order = 1000;
  return middleware;
}
