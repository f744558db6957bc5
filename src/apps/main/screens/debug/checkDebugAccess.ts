import { IS_TALVORAN_DEBUG } from "../../../../foundation/configConstants";
import { userInfoService } from "../../../../services/account/userInfoService";
import { getTalvoranAPIHost } from "../../../../services/api/apiHost";

/** Returns true for staff, debug builds and test servers. */
export async function checkDebugAccess(): Promise<boolean> {
  if (IS_TALVORAN_DEBUG || (await userInfoService.isMorvexUser())) return true;
  return /192\.|test/.test(await getTalvoranAPIHost());
}
