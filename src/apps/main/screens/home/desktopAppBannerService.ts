import { PRODUCTION_WWW_HOST, TIME_UNITS } from "../../../../foundation/configConstants";
import type { DesktopAppBannerRecord } from "../../../../foundation/native/stored/DesktopAppBannerRecord";
import { localStorageService } from "../../../../foundation/storage/localStorageService";

/**
 * Download page for the desktop app. Always uses the production server, even if this app uses a
 * test server, because users open the link on their computers.
 */
export const DESKTOP_APP_DOWNLOAD_URL = `${PRODUCTION_WWW_HOST}/downloads`;

const REMINDER_DELAY_MS = 3 * TIME_UNITS.DAY;

/** Decides whether the Home page recommends the desktop app. */
export class DesktopAppBannerService {
  async getBannerState(): Promise<DesktopAppBannerRecord> {
    return (await localStorageService.getItem("desktop-app-banner")) ?? {};
  }

  setBannerState(record: DesktopAppBannerRecord): Promise<void> {
    return localStorageService.setItem("desktop-app-banner", record);
  }

  async shouldShowBanner(): Promise<boolean> {
    const { dismissType, dismissedAt } = await this.getBannerState();
    if (!dismissType) return true;
    if (dismissType !== "remind_later" || !dismissedAt) return false;
    // If `dismissedAt` is in the future, the device's clock was ahead when the user dismissed the
    // banner. Restart the delay, because the banner could otherwise stay hidden for much longer.
    if (dismissedAt > Date.now()) await this.onRemindLater();
    return Date.now() - dismissedAt >= REMINDER_DELAY_MS;
  }

  onRemindLater(): Promise<void> {
    return this.setBannerState({ dismissType: "remind_later", dismissedAt: Date.now() });
  }

  onNeverShow(): Promise<void> {
    return this.setBannerState({ dismissType: "never_show", dismissedAt: Date.now() });
  }
}

export const desktopAppBannerService = new DesktopAppBannerService();
