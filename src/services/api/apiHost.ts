import {
  TALVORAN_API_HOST,
  TALVORAN_BUILD_ENV,
  TALVORAN_PRODUCTION_DOMAINS,
} from "../../foundation/configConstants";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";

/**
 * Returns the base URL of the API: the custom host, if staff have set one, or this build's default.
 */
export async function getTalvoranAPIHost(): Promise<string> {
  const customHost = await sharedStorageService.getItem("TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST");
  // Check the stored host again, because older versions could store hosts that aren't allowed.
  return customHost && isAllowedHost(customHost) ? customHost : TALVORAN_API_HOST;
}

/**
 * Sets a custom API host for both apps. Pass an empty string to restore the default host. Rejects
 * if the host isn't allowed.
 */
export async function setTalvoranAPIHost(host: string): Promise<void> {
  if (host && !isAllowedHost(host)) throw new Error("This build does not accept that host.");
  await sharedStorageService.setItem("TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST", host);
}

/**
 * Returns whether this build accepts a custom API host. The host persists across sign-ins and
 * receives each user's token, so production builds accept only `https` URLs on production domains.
 */
function isAllowedHost(host: string): boolean {
  if (TALVORAN_BUILD_ENV !== "prod") return true;
  const match = /^https:\/\/([a-z\d-]+(?:\.[a-z\d-]+)*)(?::\d+)?$/.exec(host);
  if (!match) return false;
  return TALVORAN_PRODUCTION_DOMAINS.some((domain) => `.${match[1]}`.endsWith(`.${domain}`));
}

/** Whether the API host is a test server, such as one in the local network. */
export const isTestServer = (host: string): boolean => /192\.|test/.test(host);

/**
 * Returns whether a URL belongs to the current API host. Credentials and signatures must not be
 * sent to any other host.
 */
export async function isTalvoranAPIUrl(url: string): Promise<boolean> {
  const origin = getOrigin(url);
  return origin !== undefined && origin === getOrigin(await getTalvoranAPIHost());
}

const getOrigin = (url: string) => /^https?:\/\/[^/?#\\]+/i.exec(url)?.[0].toLowerCase();
