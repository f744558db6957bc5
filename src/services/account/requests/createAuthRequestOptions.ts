import type { AuthInfo } from "../../../foundation/native/stored/UserInfo";
import type { ApiRequestOptions } from "../../api/apiTypes";

/** Returns request options that use the credentials in `auth` instead of the signed-in user's. */
export const createAuthRequestOptions = ({
  user_id: userId,
  refresh_token: token,
}: AuthInfo): ApiRequestOptions => ({
  headers: { Authorization: `Bearer ${token}` },
  // The signature needs the user ID. Don't add the `token` here: the response to a request with a
  // `token` can start a sync of the signed-in user's settings.
  extraData: { authInfo: { userId } },
  disableMiddlewares: ["TalvoranRequestAuthMiddleware"],
});
