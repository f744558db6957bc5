import {
  PRODUCTION_API_HOST,
  PRODUCTION_WWW_HOST,
  TALVORAN_TRIAL_WWW_HOST,
  TALVORAN_WWW_HOST,
} from "../../../../foundation/configConstants";
import { getTalvoranAPIHost } from "../../../../services/api/apiHost";

/** The website that knows the accounts of the server in use. */
export async function getWebpageHost(): Promise<string> {
  const api = await getTalvoranAPIHost();
  if (api.includes("192.") || api.includes("test")) return TALVORAN_TRIAL_WWW_HOST;
  if (api.includes(PRODUCTION_API_HOST.replace("https://", ""))) return PRODUCTION_WWW_HOST;
  return TALVORAN_WWW_HOST;
}
