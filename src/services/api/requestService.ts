import { readUserInfo } from "../auth/userInfo";
import { talvoranRequestAuthMiddleware } from "./middlewares/talvoranRequestAuthMiddleware";
import { TalvoranAPIService } from "./TalvoranAPIService";

async function getAuthInfo() {
  const auth = (await readUserInfo())?.auth;
  return { userId: auth?.user_id, token: auth?.refresh_token };
}

/** The API client that this app uses for all requests to the API. */
export const requestService = new TalvoranAPIService();
requestService.request.use(talvoranRequestAuthMiddleware(getAuthInfo));
