import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import type { ResponseMiddleware } from "../apiTypes";

/** These belong to the sync itself. */
const SYNC_PATHS = ["/user/sync_client_settings", "/user/set_keyboard_settings"];

/** Whoever uses Talvoran signed in gets what they have changed on another phone. */
export function createUserActivityMiddleware(sync: () => Promise<void>): ResponseMiddleware {
  return async (result) => {
    const { url = "", extraData } = result.options;
    const isSyncRequest = SYNC_PATHS.some((path) => url.includes(path));
    if (result.success && extraData?.authInfo?.token && !isSyncRequest) fireAndForget(sync());
    return result;
  };
}
