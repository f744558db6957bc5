import { expect, it } from "vitest";
import { TestPhone } from "../../../../../phone/testing/TestPhone";
import type { DesktopAppBannerRecord } from "../../../../foundation/native/stored/DesktopAppBannerRecord";

const HOUR_MS = 60 * 60 * 1000;

it.each<[string, DesktopAppBannerRecord["dismissType"], number, boolean]>([
  ["none", undefined, 0, true],
  ["later", "remind_later", 71, false],
  ["later", "remind_later", 72, true],
  ["never again", "never_show", 1000, false],
  ["later, with a clock that was ahead", "remind_later", -1000, false],
])(
  'after the choice "%s" (%s, %d hours ago), the desktop app banner is visible: %s',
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
