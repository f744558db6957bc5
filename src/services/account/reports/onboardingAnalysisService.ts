import { TALVORAN_BUILD_ENV, TIME_UNITS } from "../../../foundation/configConstants";
import { reportFailure } from "../../../foundation/errorReporting";
import { DeviceInfoModule } from "../../../foundation/native/DeviceInfoModule";
import { IS_IOS, PLATFORM } from "../../../foundation/platformConstants";
import { TaskQueue } from "../../../foundation/tasks/TaskQueue";
import { getEffectiveInterfaceLocale } from "../../../i18n/interfaceLanguageChoice";
import { rsaEncryptValue } from "../../api/rsaCryptoService";
import { securityService } from "../../api/securityService";
import { sendMetrics } from "../../api/sendMetrics";
import { createSameAuthCheck, onAuthChange } from "../../auth/authChanges";
import { readUserInfo } from "../../auth/userInfo";
import type { OnboardingStepActionName, OnboardingStepViewedId } from "./onboardingStepNames";

interface OnboardingStepEvent {
  step_id: OnboardingStepViewedId;
  event_type: "view" | "action";
  action?: OnboardingStepActionName;
}

interface OnboardingStepData extends OnboardingStepEvent {
  os_platform: string;
  os_version: string;
  event_source: "iOS" | "Android";
  talvoran_app_version: string;
  environment: "production" | "development";
  is_onboarding_completed: boolean;
  is_new_user: boolean;
  locale: string;
  device_manufacturer: string;
  device_model: string;
}

interface OnboardingReport {
  event_key: "onboarding_step_viewed";
  client_user_id: string;
  data: OnboardingStepData;
}

/** Maximum account age at which a user still counts as new. */
const MAX_NEW_USER_AGE_MINUTES = 60;

/**
 * Reports the onboarding steps that the user has seen, and the user's actions in them. Failed
 * reports are retried before the next one. The methods never reject.
 */
export class OnboardingAnalysisService {
  /** Reports that the server hasn't accepted yet, oldest first. */
  pendingPayloadQueue: OnboardingReport[] = [];
  /** Sends one report at a time, so that the server receives them in the right order. */
  readonly #sendQueue = new TaskQueue();

  constructor() {
    onAuthChange(() => {
      this.pendingPayloadQueue = [];
    });
  }

  sendOnboardingStepViewed(step_id: OnboardingStepViewedId): Promise<boolean> {
    return this.#sendOnboardingStep("viewed", { step_id, event_type: "view" });
  }

  sendOnboardingStepAction(
    step_id: OnboardingStepViewedId,
    action: OnboardingStepActionName,
  ): Promise<boolean> {
    return this.#sendOnboardingStep("action", { step_id, event_type: "action", action });
  }

  async #sendOnboardingStep(
    kind: "viewed" | "action",
    event: OnboardingStepEvent,
  ): Promise<boolean> {
    const isSameAuth = createSameAuthCheck();
    try {
      const payload = await createOnboardingReport(event);
      return await this.#sendQueue.run(async () => {
        await this.flushPendingPayloadQueue();
        if (!isSameAuth()) return false;
        const context = `onboarding_sendOnboardingStep${kind === "viewed" ? "Viewed" : "Action"}`;
        const isSent = await this.sendPayload(payload, context);
        if (!isSent && isSameAuth()) this.pendingPayloadQueue.push(payload);
        return isSent;
      });
    } catch (error) {
      reportFailure(`[ONBOARDING_ANALYSIS] send onboarding step ${kind} failed`, error);
      return false;
    }
  }

  async flushPendingPayloadQueue(): Promise<void> {
    const isSameAuth = createSameAuthCheck();
    const failedPayloads: OnboardingReport[] = [];
    for (const payload of this.pendingPayloadQueue.splice(0)) {
      if (!isSameAuth()) return;
      const isSent = await this.sendPayload(payload, "onboarding_flushPendingPayloadQueue");
      if (!isSent) failedPayloads.push(payload);
    }
    if (isSameAuth()) this.pendingPayloadQueue.unshift(...failedPayloads);
  }

  async sendPayload(payload: OnboardingReport, context: string): Promise<boolean> {
    const errorMessage = "[ONBOARDING_ANALYSIS] send onboarding payload failed";
    try {
      const { success, message } = await sendMetrics(await rsaEncryptValue(payload, { context }));
      if (!success) console.error(errorMessage, message);
      return success;
    } catch (error) {
      reportFailure(errorMessage, error);
      return false;
    }
  }
}

async function createOnboardingReport(event: OnboardingStepEvent): Promise<OnboardingReport> {
  const [user, locale] = await Promise.all([readUserInfo(), getEffectiveInterfaceLocale()]);
  const { systemVersion, appVersion, brand, model } = DeviceInfoModule.getConstants();
  return {
    event_key: "onboarding_step_viewed",
    client_user_id: user?.client_user_id || user?.user_id || "",
    data: {
      os_platform: PLATFORM,
      os_version: systemVersion,
      event_source: IS_IOS ? "iOS" : "Android",
      talvoran_app_version: appVersion,
      environment: TALVORAN_BUILD_ENV === "prod" ? "production" : "development",
      is_onboarding_completed: user?.onboarding?.[PLATFORM]?.completed === true,
      is_new_user: getIsNewUser(user?.created_at),
      step_id: event.step_id,
      locale,
      device_manufacturer: brand,
      device_model: model,
      event_type: event.event_type,
      ...(event.action && { action: event.action }),
    },
  };
}

/**
 * Whether the account is at most 60 minutes old, rounded down to full minutes. Returns false for an
 * invalid date, and true for a date in the future.
 */
export function getIsNewUser(createdAt = ""): boolean {
  const accountAgeMinutes =
    (securityService.getTrustedTime() - Date.parse(createdAt)) / TIME_UNITS.MINUTE;
  return Math.trunc(accountAgeMinutes) <= MAX_NEW_USER_AGE_MINUTES;
}

export const onboardingAnalysisService = new OnboardingAnalysisService();
