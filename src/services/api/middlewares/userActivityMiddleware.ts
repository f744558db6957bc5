import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import type { ResponseMiddleware } from "../apiTypes";

/** Requests that belong to the sync itself and must not start another sync. */
const SETTINGS_SYNC_PATHS = ["/user/sync_client_settings", "/user/set_keyboard_settings"];

/**
 * Calls `sync` after successful requests of a signed-in user, to load settings that the user has
 * changed on other devices.
 */
export function createUserActivityMiddleware(sync: () => Promise<void>): ResponseMiddleware {
  return async (result) => {
    const { url = "", extraData } = result.options;
    const isSyncRequest = SETTINGS_SYNC_PATHS.some((path) => url.includes(path));
    if (result.success && extraData?.authInfo?.token && !isSyncRequest) fireAndForget(sync());
    return result;
  };
}
