import {
  ATTRIBUTION_APP_TOKENS,
  ATTRIBUTION_REGISTER_TOKENS,
  IS_TALVORAN_DEBUG,
} from "../../../foundation/configConstants";
import { InstallAttributionModule } from "../../../foundation/native/InstallAttributionModule";
import { requireModule } from "../../../foundation/native/requireModule";
import { IS_ANDROID, IS_IOS, PLATFORM } from "../../../foundation/platformConstants";
import { debugFileService } from "../../debugLog/debugFileService";

/** Status codes of App Tracking Transparency, the iOS permission to track users across apps. */
export const TRACKING_NOT_DETERMINED = 0;
export const TRACKING_AUTHORISED = 3;

/** How long the attribution module waits for the user's response to the tracking prompt. */
const CONSENT_TIMEOUT_SECONDS = 60;

const getAttributionModule = () =>
  requireModule(InstallAttributionModule, "InstallAttributionModule");

async function logAdvertisingId(type: string): Promise<void> {
  await debugFileService.saveLog({
    type,
    content: await getAttributionModule().getAdvertisingId(),
  });
}

/** Determines which ad led the user to install the app, if the operating system allows it. */
export const adjustActions = {
  async initAdjust(): Promise<void> {
    await getAttributionModule().start({
      appToken: ATTRIBUTION_APP_TOKENS[PLATFORM],
      environment: IS_TALVORAN_DEBUG ? "sandbox" : "production",
      consentWait: CONSENT_TIMEOUT_SECONDS,
      verbose: IS_TALVORAN_DEBUG,
    });
  },

  /**
   * Asks for permission to track the user on iOS. Android doesn't need it, so the result is always
   * `TRACKING_AUTHORISED` there.
   */
  async requestAppTrackingPermission(): Promise<number> {
    const status = IS_IOS ? await getAttributionModule().requestTracking?.() : TRACKING_AUTHORISED;
    if (status === TRACKING_AUTHORISED) await adjustActions.getIDFA();
    return status ?? TRACKING_NOT_DETERMINED;
  },

  async getIDFA(): Promise<void> {
    if (IS_IOS) await logAdvertisingId("Adjust getIDFA");
  },

  async getGoogleAdId(): Promise<void> {
    if (IS_ANDROID) await logAdvertisingId("Adjust getGoogleAdId");
  },

  /** Reports that the user has registered a new account. */
  async trackAdjustRegister(): Promise<void> {
    const eventToken = ATTRIBUTION_REGISTER_TOKENS[PLATFORM];
    await getAttributionModule().trackEvent(eventToken);
    const content = JSON.stringify({ eventToken });
    await debugFileService.saveLog({ type: "Adjust trackAdjustRegister", content });
  },

  setAdjustUserKey: async (key: string) =>
    getAttributionModule().setParameter("adjust_user_key", key),
  clearAdjustUserKey: async () => getAttributionModule().setParameter("adjust_user_key", null),
};
