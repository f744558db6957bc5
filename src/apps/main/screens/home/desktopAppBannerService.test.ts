import { expect, it } from "vitest";
import { TestPhone } from "../../../../../phone/testing/TestPhone";
import type { DesktopAppBannerRecord } from "../../../../foundation/native/stored/DesktopAppBannerRecord";

const HOUR_MS = 60 * 60 * 1000;

it.each<[string, DesktopAppBannerRecord["dismissType"], number, boolean]>([
  ["is visible if the user has never dismissed it", undefined, 0, true],
  ["is hidden 71 hours after the user chose to be reminded later", "remind_later", 71, false],
  ["reappears 72 hours after the user chose to be reminded later", "remind_later", 72, true],
  ["stays hidden if the user chose to never see it again", "never_show", 1000, false],
  [
    "stays hidden if the clock was set back after the user dismissed the banner",
    "remind_later",
    -1000,
    false,
  ],
])("the desktop app banner %s", async (_, dismissType, hours, isShown) => {
  const { desktopAppBannerService: service } = await new TestPhone().loadInApp(
    "main",
    () => import("./desktopAppBannerService"),
  );
  if (dismissType) {
    await service.setBannerState({ dismissType, dismissedAt: Date.now() - hours * HOUR_MS });
  }
  expect(await service.shouldShowBanner()).toBe(isShown);
  const { dismissedAt = 0 } = await service.getBannerState();
  expect(dismissedAt).toBeLessThanOrEqual(Date.now());
});
