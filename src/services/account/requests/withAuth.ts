import type { AuthInfo } from "../../../foundation/native/stored/UserInfo";
import type { ApiRequestOptions } from "../../api/apiTypes";

/** Returns options for a request that uses the given sign-in instead of the current one. */
export const withAuth = ({
  user_id: userId,
  refresh_token: token,
}: AuthInfo): ApiRequestOptions => ({
  headers: { Authorization: `Bearer ${token}` },
  // The signature needs the user ID. There is no `token` here, because a response to a request with
  // one starts a sync of the current user's settings.
  extraData: { authInfo: { userId } },
  disableMiddlewares: ["TalvoranRequestAuthMiddleware"],
});
