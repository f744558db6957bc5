import {
  PRODUCTION_API_HOST,
  PRODUCTION_WWW_HOST,
  TALVORAN_TRIAL_WWW_HOST,
  TALVORAN_WWW_HOST,
} from "../../../../foundation/configConstants";
import { getTalvoranAPIHost, isTestServer } from "../../../../services/api/apiHost";

/** Returns the URL of the website that uses the same accounts as the current API server. */
export async function getWebpageHost(): Promise<string> {
  const apiHost = await getTalvoranAPIHost();
  if (isTestServer(apiHost)) return TALVORAN_TRIAL_WWW_HOST;
  if (apiHost.includes(PRODUCTION_API_HOST.replace("https://", ""))) return PRODUCTION_WWW_HOST;
  return TALVORAN_WWW_HOST;
}
