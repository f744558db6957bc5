/** Empty until somebody closes the banner. */
export interface DesktopAppBannerRecord {
  dismissType?: "remind_later" | "never_show";
  dismissedAt?: number;
}
