import { readFileSync } from "node:fs";
import type { CDPSession, Page } from "playwright-core";
import { launchPhone, type PhoneInBrowser } from "../../e2e/PhoneInBrowser";
import { ScreenRecorder } from "./ScreenRecorder";
import type { GuideScene } from "./scenes";

export const APP_ICON = readFileSync("phone/page/icon.svg", "utf8");

/** Accent colour and corner radius (in pixels) of each manufacturer's system settings. */
export const BRAND_STYLES = {
  android: { color: "#3b5fd0", radius: 22 },
  samsung: { color: "#2a7de1", radius: 28 },
  motorola: { color: "#0f7c86", radius: 12 },
};
export type PhoneBrand = keyof typeof BRAND_STYLES;

/** Records the guides in a simulator whose screen has the same aspect ratio as the videos. */
export class GuideRecorder {
  private constructor(
    readonly page: Page,
    private readonly devtools: CDPSession,
    readonly close: PhoneInBrowser["close"],
  ) {}

  static async open(
    screen: { width: number; height: number },
    scale: number,
  ): Promise<GuideRecorder> {
    const { page, close } = await launchPhone({ screen: { ...screen, scale } });
    await page.clock.setFixedTime(new Date(2027, 0, 1, 10, 10));
    const devtools = await page.context().newCDPSession(page);
    await devtools.send("Emulation.setDeviceMetricsOverride", {
      width: 1000,
      height: 700,
      deviceScaleFactor: scale,
      mobile: false,
    });
    return new GuideRecorder(page, devtools, close);
  }

  /** Records a scene, and returns the recorder with its frames. */
  async record(scene: GuideScene, brand: PhoneBrand): Promise<ScreenRecorder> {
    const { page } = this;
    await page.reload();
    await page.evaluate(() => window.phone.ready);
    const { color, radius } = BRAND_STYLES[brand];
    await page.addStyleTag({
      content: `
        .screen { border-radius: 0 }
        .setting[aria-checked="true"] i { border-color: ${color}; background: ${color} }
        .setting:last-child:not(.setting + .setting) { border-radius: ${radius}px }
        .setting:not(.setting + .setting) { border-radius: ${radius}px ${radius}px 6px 6px }
        .setting:last-child { border-radius: 6px 6px ${radius}px ${radius}px }
        .prompt { border-radius: ${radius + 6}px }
        .prompt button { border-radius: ${radius + 2}px; color: ${color} }`,
    });
    await page.evaluate(
      ([change, icon]) => {
        window.phone.set(change);
        window.phone.show("main");
        // Replaces the app with its icon. Otherwise, the app would display the guide that is being
        // recorded.
        const app = document.querySelector<HTMLIFrameElement>("iframe[name=main]");
        if (!app?.contentDocument) return;
        app.contentDocument.body.innerHTML = `<div style="margin: 96px auto; width: 72px">${icon}</div>`;
      },
      [scene.settings, APP_ICON] as const,
    );
    await page.waitForTimeout(500);
    const screenRecorder = await ScreenRecorder.start(page, this.devtools, page.locator(".screen"));
    await page.evaluate(([module, operation, ...args]) => {
      window.connectFrame?.("main").call(0, module, operation, args);
    }, scene.nativeCall);
    await page.waitForTimeout(100);
    await screenRecorder.recordAnimations(400);
    await screenRecorder.recordStillFrame(600);
    const screen = page.locator(".screen");
    await scene.play(screenRecorder, (name) =>
      screen
        .getByRole("button", { name, exact: true })
        .or(screen.getByRole("switch", { name, exact: true })),
    );
    await screenRecorder.recordAnimations(400);
    await screenRecorder.moveFingerOut();
    await screenRecorder.recordStillFrame(1400);
    return screenRecorder;
  }
}
