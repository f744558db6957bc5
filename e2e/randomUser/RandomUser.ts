import { readFileSync } from "node:fs";
import { setTimeout } from "node:timers/promises";
import type { PhoneInBrowser, Point } from "../PhoneInBrowser";
import { addSampleData, findScreenDataMismatches } from "./findScreenDataMismatches";
import { SCREEN_TITLE_KEYS_BY_LINK } from "./links";
import { focusControlAt, pressFocusedControl, readScreen, type ScreenContent } from "./readScreen";

export type UserAction =
  /** Presses the visible control at this index, modulo the number of visible controls. */
  | {
      type: "press";
      controlIndex: number;
      pressMethod:
        | "with a finger"
        | "with a double tap"
        | "with a screen reader"
        | "with the Enter key";
    }
  | { type: "follow link"; link: string }
  | { type: "go back" }
  /** `from` and `to` are percentages of the screen's width and height. */
  | { type: "swipe"; from: [number, number]; to: [number, number] }
  | { type: "switch app"; app: "notes" | "home" }
  | { type: "set network"; network: "none" | "slow" | "good" };

type ScreenBounds = Point & { width: number; height: number };

/** Timeout for an action's visible effect. */
const ACTION_TIMEOUT_MS = 5000;
const SLOW_NETWORK_DELAY_MS = 1500;
/** How long an overlay takes to close when the app opens another screen. */
const WINDOW_CLOSE_DELAY_MS = 600;
/** Two taps at least this far apart never count as a double tap. */
const MAX_DOUBLE_TAP_DELAY_MS = 450;

/**
 * Errors that don't fail the test. Some actions turn off the network, and the app logs
 * `missing_public_key` if it reports onboarding steps before loading the server's public key.
 */
const EXPECTED_ERRORS = /WebSocket error event|No internet connection|missing_public_key/;

/**
 * Performs random actions in the main app. Throws an error if the app misbehaves, for example if a
 * screen has layout problems, contradicts the stored data or can't be left.
 */
export class RandomUser {
  readonly #actionLog: string[] = [];
  /**
   * Time of the last tap or the last return to the main app. The app may ignore taps for a moment
   * after either.
   */
  #lastTapTime = 0;

  private constructor(
    private readonly phone: PhoneInBrowser,
    private readonly screen: ScreenBounds,
  ) {}

  /** Performs the actions in the main app, then goes back until the app is closed. */
  static async performActions(phone: PhoneInBrowser, actions: UserAction[]): Promise<void> {
    const screen = await phone.page.locator(".screen").boundingBox();
    if (!screen) throw new Error("The simulator's page shows no phone.");
    const user = new RandomUser(phone, screen);
    try {
      await user.#openAppWithSampleData();
      for (const action of actions) await user.#performAndCheck(action);
      await user.#goBackUntilAppCloses();
    } catch (error) {
      throw new Error(`Failed after these actions: ${user.#actionLog.join(", ")}.`, {
        cause: error,
      });
    }
  }

  async #openAppWithSampleData(): Promise<void> {
    await this.#returnToApp();
    await this.#waitUntil(
      "The app shows no controls.",
      async () => (await this.#readScreen()).controls.length > 0,
    );
    await addSampleData(this.phone);
  }

  async #performAndCheck(action: UserAction): Promise<void> {
    await this.#returnToApp();
    await this.#performAction(action);
    await this.#checkScreenForProblems();
  }

  async #performAction(action: UserAction): Promise<void> {
    switch (action.type) {
      case "press":
        await this.#pressControl(action);
        break;
      case "follow link":
        await this.#followLink(action.link);
        break;
      case "go back":
        await this.#goBack();
        break;
      case "swipe": {
        const [from, to] = [
          this.#getPointFromPercentages(...action.from),
          this.#getPointFromPercentages(...action.to),
        ];
        this.#actionLog.push(`swipe from ${action.from} to ${action.to}`);
        await this.phone.drag(from, { x: to.x - from.x, y: to.y - from.y });
        break;
      }
      case "switch app":
        this.#actionLog.push(`switch app to ${action.app}`);
        await this.phone.page.evaluate((app) => window.phone.show(app), action.app);
        break;
      case "set network":
        this.#actionLog.push(`set network to ${action.network}`);
        await this.#setNetwork(action.network);
    }
  }

  /** Goes back until the main app closes. Fails if the app is still open after 20 steps. */
  async #goBackUntilAppCloses(): Promise<void> {
    await this.#returnToApp();
    for (let pageCount = 0; pageCount < 20; pageCount++) {
      if ((await this.#getForegroundApp()) !== "main") return;
      await this.#goBack();
    }
    throw new Error("Going back 20 times does not leave the app.");
  }

  async #pressControl({
    controlIndex,
    pressMethod,
  }: Extract<UserAction, { type: "press" }>): Promise<void> {
    await setTimeout(Math.max(0, this.#lastTapTime + MAX_DOUBLE_TAP_DELAY_MS - Date.now()));
    const initialScreen = await this.#waitForStableScreen();
    const control = initialScreen.controls[controlIndex % initialScreen.controls.length];
    if (!control) return;
    this.#actionLog.push(`press ${control.role} "${control.name.slice(0, 40)}" ${pressMethod}`);
    const center = { x: control.x, y: control.y };
    if (pressMethod === "with a finger" || pressMethod === "with a double tap") {
      await this.phone.tap(center);
      if (pressMethod === "with a double tap") await this.phone.tap(center);
      this.#lastTapTime = Date.now();
    } else {
      await this.phone.page.evaluate(focusControlAt, center);
      if (pressMethod === "with the Enter key") await this.phone.page.keyboard.press("Enter");
      else await this.phone.page.evaluate(pressFocusedControl);
    }
    if (pressMethod === "with a double tap") return;
    if (control.isSelected || control.role === "input" || control.role === "textarea") return;
    const initialJson = JSON.stringify(initialScreen);
    await this.#waitUntil("The press has no visible effect.", async () => {
      if (await this.#isOutsideApp()) return true;
      return JSON.stringify(await this.#readScreen()) !== initialJson;
    });
  }

  async #followLink(link: string): Promise<void> {
    this.#actionLog.push(`follow link ${link}`);
    const hadOverlay = (await this.#waitForStableScreen()).hasOverlay;
    await this.phone.page.evaluate((link) => window.phone.open(`talvoran://${link}`), link);
    // Links don't open their screens if an earlier action has signed the user out.
    if (!(await this.#getStoredValue("userInfo"))) return;
    const title = await this.#translate(SCREEN_TITLE_KEYS_BY_LINK.get(link) ?? "");
    const isTab = link.startsWith("main/");
    // If the link leads to the screen below an open overlay, the overlay stays open and must be
    // closed first.
    if (hadOverlay) await setTimeout(WINDOW_CLOSE_DELAY_MS);
    while (hadOverlay && (await this.#waitForStableScreen()).hasOverlay) await this.#goBack();
    await this.#waitUntil(`The page "${title}" does not open.`, async () => {
      const { texts, controls } = await this.#readScreen();
      return isTab
        ? controls.some(({ name, isSelected }) => name === title && isSelected)
        : texts.includes(title) && !controls.some(({ role }) => role === "tab");
    });
  }

  async #goBack(): Promise<void> {
    this.#actionLog.push("go back");
    const initialJson = JSON.stringify(await this.#waitForStableScreen());
    await this.phone.page.evaluate(() => window.phone.back());
    await this.#waitUntil("Going back has no visible effect.", async () => {
      return (
        (await this.#isOutsideApp()) || JSON.stringify(await this.#readScreen()) !== initialJson
      );
    });
  }

  async #checkScreenForProblems(): Promise<void> {
    const errors = this.phone.errors.filter((error) => !EXPECTED_ERRORS.test(error));
    if (errors.length > 0) throw new Error(errors.join("\n"));
    if ((await this.#getForegroundApp()) !== "main") return;
    // Repeat the checks, because a moving element may briefly overlap another one.
    let problems: string[] = [];
    await this.#waitUntil(
      () => problems.join("\n"),
      async () => {
        const screen = await this.#waitForStableScreen();
        problems = [
          ...screen.problems,
          ...(await findScreenDataMismatches(this.phone, screen, (key) => this.#translate(key))),
        ];
        return problems.length === 0;
      },
    );
  }

  /** Returns to the main app from other apps, and closes system windows that cover it. */
  async #returnToApp(): Promise<void> {
    const { page } = this.phone;
    const wasOutsideApp = await this.#isOutsideApp();
    for (let attempt = 0; attempt < 5 && (await this.#isOutsideApp()); attempt++) {
      if ((await this.#getForegroundApp()) === "main")
        await page.evaluate(() => window.phone.back());
      else await page.evaluate(() => window.phone.show("main"));
      await setTimeout(50);
    }
    if (wasOutsideApp) this.#lastTapTime = Date.now();
  }

  #getForegroundApp() {
    return this.phone.page.locator(".phone").getAttribute("data-front");
  }

  async #isOutsideApp(): Promise<boolean> {
    const systemWindows = this.phone.page.locator(".prompt, .share-sheet, .web-page iframe");
    return (await this.#getForegroundApp()) !== "main" || (await systemWindows.count()) > 0;
  }

  async #setNetwork(network: "none" | "slow" | "good"): Promise<void> {
    await this.phone.page.evaluate((online) => window.phone.set({ online }), network !== "none");
    this.phone.server.control.resetToDefaults();
    if (network === "slow") {
      this.phone.server.control.addRule({ path: "*", times: 0, delay: SLOW_NETWORK_DELAY_MS });
    }
  }

  #getPointFromPercentages(x: number, y: number): Point {
    const { width, height } = this.screen;
    return { x: this.screen.x + (x / 100) * width, y: this.screen.y + (y / 100) * height };
  }

  /**
   * Waits until the screen has stopped changing and has a control, for at most `ACTION_TIMEOUT_MS`.
   * A screen without controls is about to be replaced.
   */
  async #waitForStableScreen(): Promise<ScreenContent> {
    let previousJson = "";
    for (const deadline = Date.now() + ACTION_TIMEOUT_MS; ; ) {
      const screen = await this.#readScreen();
      const currentJson = JSON.stringify(screen);
      if ((currentJson === previousJson && screen.controls.length > 0) || Date.now() > deadline)
        return screen;
      previousJson = currentJson;
      await setTimeout(60);
    }
  }

  #readScreen(): Promise<ScreenContent> {
    return this.phone.page.evaluate(readScreen);
  }

  #getStoredValue(key: string): Promise<unknown> {
    return this.phone.page.evaluate((key) => window.phone.storage.get(key), key);
  }

  /** Translates a translation key into the app's current language. */
  async #translate(key: string): Promise<string> {
    const [language = "en"] = ((await this.#getStoredValue("interfaceLanguageTags")) ??
      []) as string[];
    const localeName = language.startsWith("en") ? "en" : language;
    return JSON.parse(readFileSync(`src/locales/main/${localeName}.json`, "utf8"))[key];
  }

  async #waitUntil(
    problem: string | (() => string),
    condition: () => Promise<boolean>,
  ): Promise<void> {
    for (
      const deadline = Date.now() + ACTION_TIMEOUT_MS;
      !(await condition());
      await setTimeout(60)
    ) {
      if (Date.now() > deadline) throw new Error(typeof problem === "string" ? problem : problem());
    }
  }
}
