import { IS_TALVORAN_DEBUG } from "../../../../foundation/configConstants";
import { userInfoService } from "../../../../services/account/userInfoService";
import { getTalvoranAPIHost, isTestServer } from "../../../../services/api/apiHost";

/**
 * Whether to offer the Debug screen. It is available to staff, in debug builds, and with test
 * servers.
 */
export async function checkDebugAccess(): Promise<boolean> {
  if (IS_TALVORAN_DEBUG || (await userInfoService.isMorvexUser())) return true;
  return isTestServer(await getTalvoranAPIHost());
}
