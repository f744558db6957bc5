import type { AuthInfo } from "../../../foundation/native/stored/UserInfo";
import type { ApiRequestOptions } from "../../api/apiTypes";

/** For a request that goes out with this credential, whoever is signed in. */
export const withAuth = ({
  user_id: userId,
  refresh_token: token,
}: AuthInfo): ApiRequestOptions => ({
  headers: { Authorization: `Bearer ${token}` },
  // For the signature. Nothing else may take them for who is signed in.
  extraData: { authInfo: { userId } },
  disableMiddlewares: ["TalvoranRequestAuthMiddleware"],
});
