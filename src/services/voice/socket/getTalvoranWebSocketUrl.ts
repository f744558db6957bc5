import { TALVORAN_PRODUCTION_DOMAINS } from "../../../foundation/configConstants";
import { aesJsonEncrypt } from "../../api/aesJson";
import { getTalvoranAPIHost } from "../../api/apiHost";
import { DeviceInfoModule } from "../../api/DeviceInfoModule";
import { SHORT_APP_VERSION, securityService, signRequest } from "../../api/securityService";

interface UrlParams {
  userId?: string;
  token?: string;
  apiPath?: string;
}

/**
 * Returns the URL of the WebSocket. Never log this URL, because it contains the user's credentials.
 */
export async function getTalvoranWebSocketUrl(
  { userId = "", token = "", apiPath = "" }: UrlParams,
  mode: number,
): Promise<string> {
  const [host, timeDiff, deviceId] = await Promise.all([
    getTalvoranAPIHost(),
    securityService.getAPIFetchTimeDiff(),
    DeviceInfoModule.getDeviceId(),
  ]);
  const isSecure =
    host.startsWith("https") || TALVORAN_PRODUCTION_DOMAINS.some((domain) => host.includes(domain));
  const path = `/ws${apiPath}`;
  const serverTime = Date.now() + timeDiff;
  const credential = {
    token,
    s: signRequest(serverTime, path, userId),
    t: serverTime,
    d: deviceId,
  };
  const encryptedCredential = encodeURIComponent(aesJsonEncrypt(credential));
  const hostWithoutProtocol = host.replace(/^https?:\/\//, "");
  return `${isSecure ? "wss" : "ws"}://${hostWithoutProtocol}${path}?v=${SHORT_APP_VERSION}&t=${encryptedCredential}&m=${mode}`;
}
