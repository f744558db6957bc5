import { browserViewService } from "../../../../foundation/browserViewService";
import { PLATFORM } from "../../../../foundation/platformConstants";
import { LOGIN_LINK } from "../../../../foundation/protocol";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { i18n } from "../../../../i18n/i18n";
import { metricsService } from "../../../../services/account/reports/metricsService";
import { getWebpageHost } from "./getWebpageHost";
import { signInAttempt } from "./signInAttempt";

export type SignInProvider = "google" | "email" | "apple";

const ENCODED_RETURN_URL = encodeURIComponent(LOGIN_LINK);

/**
 * Opens the website's sign-in page. After the sign-in, the website returns to the app through a
 * sign-in link.
 */
export async function openSignInPage(provider: SignInProvider): Promise<void> {
  fireAndForget(metricsService.captureAttribution());
  await signInAttempt.start();
  const query = `client_platform=${PLATFORM}&client_scheme=${ENCODED_RETURN_URL}&language=${i18n.language}`;
  const url = `${await getWebpageHost()}/login/${provider}?${query}`;
  browserViewService.show({ url, useAuth: true, fromBottom: true });
}
