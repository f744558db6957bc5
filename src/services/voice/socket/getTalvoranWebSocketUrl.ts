import {
  TALVORAN_API_SM3_HASH_KEY,
  TALVORAN_APP_VERSION,
  TALVORAN_PRODUCTION_DOMAINS,
} from "../../../foundation/configConstants";
import { aesJsonEncrypt } from "../../api/aesJson";
import { getTalvoranAPIHost } from "../../api/apiHost";
import { DeviceInfoModule } from "../../api/DeviceInfoModule";
import { securityService } from "../../api/securityService";
import { sha1Encrypt } from "../../api/sha1Encrypt";

interface Params {
  userId?: string;
  token?: string;
  apiPath?: string;
}

/** Never log it: whoever has the address can speak for the user. */
export async function getTalvoranWebSocketUrl(
  { userId = "", token = "", apiPath = "" }: Params,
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
  const [version = ""] = TALVORAN_APP_VERSION.split("-");
  const time = Date.now() + timeDiff;
  const credential = {
    token,
    s: sha1Encrypt(`${time}:${version}:${path}:${userId}`, `${time}:${TALVORAN_API_SM3_HASH_KEY}`),
    t: time,
    d: deviceId,
  };
  const sealed = encodeURIComponent(aesJsonEncrypt(credential));
  const address = host.replace(/^https?:\/\//, "");
  return `${isSecure ? "wss" : "ws"}://${address}${path}?v=${version}&t=${sealed}&m=${mode}`;
}
