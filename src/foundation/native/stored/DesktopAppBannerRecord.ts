/** Empty until the user closes the banner for the desktop app. */
export interface DesktopAppBannerRecord {
  dismissType?: "remind_later" | "never_show";
  dismissedAt?: number;
}
