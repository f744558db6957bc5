import { reportFailure } from "../../../foundation/errorReporting";
import { DeviceInfoModule } from "../../../foundation/native/DeviceInfoModule";
import { InstallAttributionModule } from "../../../foundation/native/InstallAttributionModule";
import { PLATFORM } from "../../../foundation/platformConstants";
import { rsaEncryptValue } from "../../api/rsaCryptoService";
import { sendMetrics } from "../../api/sendMetrics";

/** The ad that led to the installation, with the field names that the server expects. */
interface AttributionRecord {
  os_platform: string;
  talvoran_app_version: string;
  adjust_network: string;
  adjust_campaign: string;
  adjust_adgroup: string;
  adjust_creative: string;
}

const ATTRIBUTION_TIMEOUT_MS = 3000;

/**
 * Reports to the server which ad led to the installation, without identifying the user. The methods
 * never reject.
 */
export class MetricsService {
  /** The result of the latest `captureAttribution()`. */
  attribution: AttributionRecord | null = null;

  async captureAttribution(): Promise<AttributionRecord | null> {
    this.attribution = await readAttribution().catch((error) => {
      reportFailure("[METRICS] capture attribution failed", error);
      return null;
    });
    return this.attribution;
  }

  async reportAttribution(event_key: string): Promise<unknown> {
    if (!event_key) {
      console.warn("[METRICS] report attribution: missing eventKey, return");
      return null;
    }
    if (!this.attribution) return null;
    const payload = { event_key, anonymous: true, data: { ...this.attribution } };
    try {
      const info = await rsaEncryptValue(payload, { context: "metrics_reportAttribution" });
      return (await sendMetrics(info)).data;
    } catch (error) {
      reportFailure("[METRICS] report attribution failed", error);
      return null;
    }
  }
}

async function readAttribution(): Promise<AttributionRecord | null> {
  const installAttribution = await InstallAttributionModule?.getAttribution(ATTRIBUTION_TIMEOUT_MS);
  if (!installAttribution) return null;
  const { network = "", campaign = "", adgroup = "", creative = "" } = installAttribution;
  return {
    os_platform: PLATFORM,
    talvoran_app_version: DeviceInfoModule.getConstants().appVersion,
    adjust_network: network,
    adjust_campaign: campaign,
    adjust_adgroup: adgroup,
    adjust_creative: creative,
  };
}

export const metricsService = new MetricsService();
