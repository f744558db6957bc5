import {
  TALVORAN_API_HOST,
  TALVORAN_BUILD_ENV,
  TALVORAN_PRODUCTION_DOMAINS,
} from "../../foundation/configConstants";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";

/** The base of the API in use: that of the build, unless staff have set another. */
export async function getTalvoranAPIHost(): Promise<string> {
  const customHost = await sharedStorageService.getItem("TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST");
  // Older versions stored any host.
  return customHost && isAllowedHost(customHost) ? customHost : TALVORAN_API_HOST;
}

/** Holds for both apps from their next call on; an empty text ends it. Rejects a host that is not allowed. */
export async function setTalvoranAPIHost(host: string): Promise<void> {
  if (host && !isAllowedHost(host)) throw new Error("This build does not accept that host.");
  await sharedStorageService.setItem("TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST", host);
}

/**
 * A custom host stays for the phone's next user, and receives their credential. A production
 * build therefore accepts only `https` hosts under the production domains.
 */
function isAllowedHost(host: string): boolean {
  if (TALVORAN_BUILD_ENV !== "prod") return true;
  const match = /^https:\/\/([a-z\d-]+(?:\.[a-z\d-]+)*)(?::\d+)?$/.exec(host);
  if (!match) return false;
  return TALVORAN_PRODUCTION_DOMAINS.some((domain) => `.${match[1]}`.endsWith(`.${domain}`));
}

/** Whether an address belongs to the API in use. No other ever gets a credential or signature. */
export async function isTalvoranAPIUrl(url: string): Promise<boolean> {
  const origin = getOrigin(url);
  return origin !== undefined && origin === getOrigin(await getTalvoranAPIHost());
}

const getOrigin = (url: string) => /^https?:\/\/[^/?#\\]+/i.exec(url)?.[0].toLowerCase();
