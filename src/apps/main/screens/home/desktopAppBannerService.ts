import { PRODUCTION_WWW_HOST, TIME_UNITS } from "../../../../foundation/configConstants";
import type { DesktopAppBannerRecord } from "../../../../foundation/native/stored/DesktopAppBannerRecord";
import { localStorageService } from "../../../../foundation/storage/localStorageService";

/** For people's computers, so never a trial server's. */
export const DESKTOP_APP_DOWNLOAD_URL = `${PRODUCTION_WWW_HOST}/downloads`;

const REMINDER_DELAY_MS = 3 * TIME_UNITS.DAY;

/** Whether Home still tells of the app for computers. */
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
    // A clock that was ahead must not hide it for a year.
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
