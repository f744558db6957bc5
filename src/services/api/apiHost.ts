import { TALVORAN_API_HOST } from "../../foundation/configConstants";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";

/** The base of the API in use: that of the build, unless staff have set another. */
export async function getTalvoranAPIHost(): Promise<string> {
  const custom = await sharedStorageService.getItem("TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST");
  return custom || TALVORAN_API_HOST;
}

/** Holds for both apps from their next call on; an empty text ends it. */
export async function setTalvoranAPIHost(host: string): Promise<void> {
  await sharedStorageService.setItem("TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST", host);
}

/** Whether an address belongs to the API in use. No other ever gets a credential or signature. */
export async function isTalvoranAPIUrl(url: string): Promise<boolean> {
  const origin = originOf(url);
  return origin !== undefined && origin === originOf(await getTalvoranAPIHost());
}

const originOf = (url: string) => /^https?:\/\/[^/?#\\]+/i.exec(url)?.[0].toLowerCase();
