import { AppState } from "react-native";
import type { Subscription } from "../../../foundation/EventEmitter";
import { reportFailure } from "../../../foundation/errorReporting";
import { type AppLaunchInfo, AppLaunchModule } from "../../../foundation/native/AppLaunchModule";
import { onNativeEvent } from "../../../foundation/native/events";
import { ReachabilityModule } from "../../../foundation/native/ReachabilityModule";
import { StoreReviewModule } from "../../../foundation/native/StoreReviewModule";
import type { InAppReviewShowRecord } from "../../../foundation/native/stored/InAppReviewShowRecord";
import { LATEST_RELEASE_NOTES_VERSION } from "../../../foundation/releaseNotesVersions";
import { appSettingService } from "../../../foundation/settings/appSettingService";
import { localStorageService } from "../../../foundation/storage/localStorageService";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { userUsageService } from "../../../services/account/usage/userUsageService";
import { userInfoService } from "../../../services/account/userInfoService";
import { debugFileService } from "../../../services/debugLog/debugFileService";
import { GlobalActionSheet } from "../../../ui/overlays/GlobalActionSheet";

/**
 * How long to wait after the app has become visible before asking for a review, so that the user
 * sees the app first.
 */
const REVIEW_REQUEST_DELAY_MS = 1000;
/** Minutes that the user must have saved by dictating before the app asks for a review. */
const MIN_MINUTES_SAVED = 60;

/**
 * Asks the user once to rate the app, if they have saved enough time by dictating and have launched
 * the app from its icon.
 */
export class InAppReviewService {
  reviewTimer?: ReturnType<typeof setTimeout>;
  isRequesting = false;
  #launchSubscription?: Subscription;

  initialize(): void {
    this.destroy();
    if (!AppLaunchModule) return;
    this.#launchSubscription = onNativeEvent(
      "launchStatusConfirmed",
      this.handleLaunchStatusConfirmed,
    );
  }

  destroy(): void {
    this.#launchSubscription?.remove();
  }

  readonly handleLaunchStatusConfirmed = (): void => {
    clearTimeout(this.reviewTimer);
    this.reviewTimer = setTimeout(() => {
      this.reviewTimer = undefined;
      fireAndForget(this.tryRequestInAppReview());
    }, REVIEW_REQUEST_DELAY_MS);
  };

  async getReviewRecord(): Promise<InAppReviewShowRecord> {
    const stored = await localStorageService.getItem("in-app-review-show-record");
    return stored ?? { hasShowed: false };
  }

  setReviewRecord(record: InAppReviewShowRecord): Promise<void> {
    return localStorageService.setItem("in-app-review-show-record", record);
  }

  async getLaunchInfo(): Promise<AppLaunchInfo> {
    const launchInfo = (await AppLaunchModule?.getLaunchInfo())?.data?.info;
    const launchTimestamp = Date.now();
    return (
      launchInfo ?? {
        launchType: "unknown",
        launchReason: "unknown",
        launchURL: null,
        launchTimestamp,
      }
    );
  }

  /**
   * Requests the system's review dialog if all conditions are met. Returns true if the dialog was
   * requested, even if the system decided not to display it.
   */
  async tryRequestInAppReview(): Promise<boolean> {
    logReviewRequest("start");
    if (this.isRequesting) {
      logReviewRequest("failed: isRequesting");
      return false;
    }
    this.isRequesting = true;
    try {
      const reason = await this.#findUnmetCondition();
      if (reason !== null) {
        if (reason) logReviewRequest(`failed: ${reason}`);
        return false;
      }
      logReviewRequest("all conditions met");
      const result = await StoreReviewModule?.request();
      logReviewRequest(`requestInAppReview result: ${result}`);
      await this.setReviewRecord({ hasShowed: true, showedAt: Date.now() });
      return true;
    } catch (error) {
      reportFailure("[InAppReviewService] The review request failed:", error);
      return false;
    } finally {
      this.isRequesting = false;
    }
  }

  /**
   * Returns a log message for the first condition that isn't met, or null if all conditions are
   * met. An empty message isn't logged.
   */
  async #findUnmetCondition(): Promise<string | null> {
    const settings = await appSettingService.getAppSettings();
    const conditions: [reason: string, isMet: () => boolean | undefined | Promise<boolean>][] = [
      ["", () => !GlobalActionSheet.getState()?.isOpen],
      ["", () => settings.releaseNotesShownVersions?.[LATEST_RELEASE_NOTES_VERSION]],
      ["isAvailable", async () => (await StoreReviewModule?.isAvailable()) === true],
      ["hasShowed", async () => !(await this.getReviewRecord()).hasShowed],
      ["launchReason", async () => (await this.getLaunchInfo()).launchReason === "icon"],
      ["isConnected", async () => (await ReachabilityModule.getState()).isConnected !== false],
      ["isLogin", () => userInfoService.isLogin()],
      ["hasFinishOnboarding", () => settings.hasFinishOnboarding],
      ["appState !== active", () => AppState.currentState === "active"],
      [
        `mins_saved < ${MIN_MINUTES_SAVED}`,
        async () => (await userUsageService.getUserUsage()).mins_saved >= MIN_MINUTES_SAVED,
      ],
    ];
    for (const [reason, isMet] of conditions) if (!(await isMet())) return reason;
    return null;
  }
}

function logReviewRequest(status: string): void {
  const content = { status, requestAt: Date.now() };
  fireAndForget(debugFileService.saveLog({ type: "InAppReview: tryRequestInAppReview", content }));
}

export const inAppReviewService = new InAppReviewService();
