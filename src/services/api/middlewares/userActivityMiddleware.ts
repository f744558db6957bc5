import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import type { ResponseMiddleware } from "../apiTypes";

/** Requests that are part of the sync, and must not start another one. */
const SYNC_PATHS = ["/user/sync_client_settings", "/user/set_keyboard_settings"];

/**
 * Calls `sync` after each successful request of a signed-in user, so that settings from the user's
 * other devices arrive.
 */
export function createUserActivityMiddleware(sync: () => Promise<void>): ResponseMiddleware {
  return async (result) => {
    const { url = "", extraData } = result.options;
    const isSyncRequest = SYNC_PATHS.some((path) => url.includes(path));
    if (result.success && extraData?.authInfo?.token && !isSyncRequest) fireAndForget(sync());
    return result;
  };
}
