import { readUserInfo } from "../auth/userInfo";
import { talvoranRequestAuthMiddleware } from "./middlewares/talvoranRequestAuthMiddleware";
import { TalvoranAPIService } from "./TalvoranAPIService";

async function getAuthInfo() {
  const auth = (await readUserInfo())?.auth;
  return { userId: auth?.user_id, token: auth?.refresh_token };
}

/** This app's API client. */
export const requestService = new TalvoranAPIService();
requestService.request.use(talvoranRequestAuthMiddleware(getAuthInfo));
