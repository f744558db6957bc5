import { TALVORAN_PRODUCTION_DOMAINS } from "../../../foundation/configConstants";
import { aesJsonEncrypt } from "../../api/aesJson";
import { getTalvoranAPIHost } from "../../api/apiHost";
import { DeviceInfoModule } from "../../api/DeviceInfoModule";
import { SHORT_VERSION, securityService, sign } from "../../api/securityService";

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
  const time = Date.now() + timeDiff;
  const credential = {
    token,
    s: sign(time, path, userId),
    t: time,
    d: deviceId,
  };
  const sealed = encodeURIComponent(aesJsonEncrypt(credential));
  const address = host.replace(/^https?:\/\//, "");
  return `${isSecure ? "wss" : "ws"}://${address}${path}?v=${SHORT_VERSION}&t=${sealed}&m=${mode}`;
}
