import {
  ATTRIBUTION_APP_TOKENS,
  ATTRIBUTION_REGISTER_TOKENS,
  IS_TALVORAN_DEBUG,
} from "../../../foundation/configConstants";
import { InstallAttributionModule } from "../../../foundation/native/InstallAttributionModule";
import { requireModule } from "../../../foundation/native/requireModule";
import { IS_ANDROID, IS_IOS, PLATFORM } from "../../../foundation/platformConstants";
import { debugFileService } from "../../debugLog/debugFileService";

/** Results of the iOS permission request for tracking the user across other companies' apps. */
export const TRACKING_NOT_DETERMINED = 0;
export const TRACKING_AUTHORISED = 3;

/** How long the attribution module waits for the user's decision about tracking. */
const CONSENT_TIMEOUT_SECONDS = 60;

const getAttributionModule = () =>
  requireModule(InstallAttributionModule, "InstallAttributionModule");

async function logAdvertisingId(type: string): Promise<void> {
  await debugFileService.saveLog({
    type,
    content: await getAttributionModule().getAdvertisingId(),
  });
}

/**
 * Install attribution: determines which advertisement led to the installation, as far as the OS
 * allows it.
 */
export const adjustActions = {
  async initAdjust(): Promise<void> {
    await getAttributionModule().start({
      appToken: ATTRIBUTION_APP_TOKENS[PLATFORM],
      environment: IS_TALVORAN_DEBUG ? "sandbox" : "production",
      consentWait: CONSENT_TIMEOUT_SECONDS,
      verbose: IS_TALVORAN_DEBUG,
    });
  },

  /** Only iOS asks the user for this permission; Android counts as authorised. */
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

  /** Reports a sign-in to a newly created account. */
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
