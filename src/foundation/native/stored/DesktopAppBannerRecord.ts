/** How the user has dismissed the banner that advertises the desktop app. Empty if they haven't. */
export interface DesktopAppBannerRecord {
  dismissType?: "remind_later" | "never_show";
  dismissedAt?: number;
}
