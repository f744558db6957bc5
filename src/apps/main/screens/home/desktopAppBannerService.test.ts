import { expect, it } from "vitest";
import { TestPhone } from "../../../../../phone/testing/TestPhone";
import type { DesktopAppBannerRecord } from "../../../../foundation/native/stored/DesktopAppBannerRecord";

const HOUR_MS = 60 * 60 * 1000;

it.each<[string, DesktopAppBannerRecord["dismissType"], number, boolean]>([
  ["not dismissed yet", undefined, 0, true],
  ["dismissed until later", "remind_later", 71, false],
  ["dismissed until later", "remind_later", 72, true],
  ["dismissed forever", "never_show", 1000, false],
  ["dismissed while the clock was ahead", "remind_later", -1000, false],
])(
  "desktop app banner, %s (%s, %d hours ago): visible = %s",
  async (_, dismissType, hours, isShown) => {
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
  },
);
