import {
  ATTRIBUTION_APP_TOKENS,
  ATTRIBUTION_REGISTER_TOKENS,
  IS_TALVORAN_DEBUG,
} from "../../../foundation/configConstants";
import { InstallAttributionModule } from "../../../foundation/native/InstallAttributionModule";
import { requireModule } from "../../../foundation/native/requireModule";
import { IS_ANDROID, IS_IOS, PLATFORM } from "../../../foundation/platformConstants";
import { debugFileService } from "../../debugLog/debugFileService";

/** The phone's answers to whether the app may recognise people in other apps. */
export const TRACKING_NOT_DETERMINED = 0;
export const TRACKING_AUTHORISED = 3;

/** In seconds. */
const CONSENT_TIMEOUT_SECONDS = 60;

const getAttributionModule = () =>
  requireModule(InstallAttributionModule, "InstallAttributionModule");

async function logAdvertisingId(type: string): Promise<void> {
  await debugFileService.saveLog({
    type,
    content: await getAttributionModule().getAdvertisingId(),
  });
}

/** Which advertisement has led to an installation, as far as the phone may tell. */
export const adjustActions = {
  async initAdjust(): Promise<void> {
    await getAttributionModule().start({
      appToken: ATTRIBUTION_APP_TOKENS[PLATFORM],
      environment: IS_TALVORAN_DEBUG ? "sandbox" : "production",
      consentWait: CONSENT_TIMEOUT_SECONDS,
      verbose: IS_TALVORAN_DEBUG,
    });
  },

  /** Only iOS asks. */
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

  /** Somebody has signed in to an account that is new. */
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
