import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout } from "node:timers/promises";
import {
  type Browser,
  type CDPSession,
  chromium,
  type FrameLocator,
  type Locator,
  type Page,
} from "playwright-core";
import { WEB_BUILD_FOLDER } from "../phone/build";
import type { SettingsChange } from "../phone/contract";
import { createKeyboardSettings } from "../phone/process/createKeyboardSettings";
import { DataFolder } from "../phone/process/DataFolder";
import { LocalBackend } from "../phone/process/LocalBackend";
import { seedDemoPhone } from "../phone/process/seedDemoPhone";
import { startPageServer } from "../phone/process/startPageServer";
import { startTalvoranServer, type TalvoranServer } from "../server/startTalvoranServer";
import type { AppSettings } from "../src/foundation/native/stored/AppSettings";

export interface Point {
  x: number;
  y: number;
}

const VIEWPORT = { width: 1000, height: 1010 };

/**
 * Chromium features to disable. The "WebUI" ones load web pages for the address bar of each new
 * window, which slows down every test. The others are copied from Playwright's own
 * `--disable-features` argument, which this list overrides.
 */
const DISABLED_BROWSER_FEATURES = [
  "WebUIOmniboxPopup",
  "WebUIOmniboxFullPopup",
  "WebUIOmniboxAimPopup",
  "AimEnabled",
  "AvoidUnnecessaryBeforeUnloadCheckSync",
  "DestroyProfileOnBrowserClose",
  "HttpsFirstBalancedModeAutoEnable",
  "HttpsUpgrades",
  "LensOverlay",
  "MediaRouter",
  "NetworkTimeServiceQuerying",
  "OptimizationHints",
  "PaintHolding",
  "PreconnectToSearch",
  "ThirdPartyStoragePartitioning",
];

export const BROWSER_LAUNCH_OPTIONS = {
  executablePath: process.env.CHROMIUM_PATH ?? "/usr/bin/chromium",
  args: [
    `--disable-features=${DISABLED_BROWSER_FEATURES}`,
    "--disable-background-networking",
    "--use-fake-device-for-media-stream",
    "--use-fake-ui-for-media-stream",
  ],
  // Keep the back/forward cache, as real browsers do. Playwright disables it by default.
  ignoreDefaultArgs: ["--disable-back-forward-cache"],
};

/**
 * Connects to the browser that all tests share, or launches a new one for benchmarks and scripts.
 */
function openBrowser(): Promise<Browser> {
  const { BROWSER_WS_ENDPOINT } = process.env;
  return BROWSER_WS_ENDPOINT
    ? chromium.connect(BROWSER_WS_ENDPOINT)
    : chromium.launch(BROWSER_LAUNCH_OPTIONS);
}

/** Waits until the element is rendered, and returns its center in the page's coordinates. */
export async function getCenter(locator: Locator): Promise<Point> {
  for (;;) {
    await locator.waitFor();
    const box = await locator.boundingBox();
    // The box is null if the element has just been removed. In that case, wait for the next one.
    if (box) return { x: box.x + box.width / 2, y: box.y + box.height / 2 };
  }
}

/**
 * Returns the element's center once it can be tapped: it has stopped moving, nothing covers it, and
 * the apps no longer ignore taps as accidental.
 */
export async function getStableCenter(locator: Locator): Promise<Point> {
  do await locator.waitFor();
  while (!(await locator.evaluate(waitUntilStable)));
  const point = await getCenter(locator);
  // The apps ignore the second tap of a double tap. Just after opening, they may ignore all taps,
  // because the user may have aimed at the previous screen.
  const isNearLastTap = Math.hypot(point.x - lastTap.x, point.y - lastTap.y) < 40;
  if (isNearLastTap) await setTimeout(Math.max(0, lastTap.time + 450 - performance.now()));
  if (await locator.page().evaluate(hasAppJustOpened)) await setTimeout(450);
  return point;
}

const hasAppJustOpened = () =>
  window.phone.log(Date.now() - 450).some(
    ({ name, detail }) =>
      name === "appStateDidChange" ||
      // The main app posts this once it has handled `appStateDidChange`, which can take long on a
      // busy machine.
      (name === "NotificationBusModule.post" && String(detail) === "onAppDidActive") ||
      // The keyboard calls this when it opens.
      name === "KeyboardServiceModule.getHostAppBundleId",
  );

let lastTap = { x: 0, y: 0, time: 0 };

/**
 * Waits until the element has stopped moving and nothing covers it. Returns false if the element is
 * removed first. Runs in the page, because polling from the test process would be too slow.
 */
async function waitUntilStable(element: Element): Promise<boolean> {
  // Add the offsets of the surrounding iframes, because an app's iframe may be moving, too.
  const getPositionInPhonePage = () => {
    let { left, top } = element.getBoundingClientRect();
    for (
      let frameWindow: Window = window;
      frameWindow.frameElement;
      frameWindow = frameWindow.parent
    ) {
      const frameBounds = frameWindow.frameElement.getBoundingClientRect();
      left += frameBounds.left;
      top += frameBounds.top;
    }
    return `${left} ${top}`;
  };
  const isElementOnTop = () => {
    const { left, top, width, height } = element.getBoundingClientRect();
    const topElement = element.ownerDocument.elementFromPoint(left + width / 2, top + height / 2);
    return topElement && (topElement.contains(element) || element.contains(topElement));
  };
  // Use the timers of the simulator's page, because an app's timers are paused in the background.
  let phoneWindow: Window = window;
  while (phoneWindow.frameElement) phoneWindow = phoneWindow.parent;
  for (let previousPosition = ""; element.isConnected; ) {
    const position = getPositionInPhonePage();
    if (position === previousPosition && isElementOnTop()) return true;
    previousPosition = position;
    await new Promise((resolve) => phoneWindow.setTimeout(resolve, 50));
    // Wait for two animation frames. Otherwise, a moving element could seem to stand still on a
    // busy machine that hasn't rendered a frame since the last check.
    for (const _ of [1, 2])
      await new Promise((resolve) => phoneWindow.requestAnimationFrame(resolve));
  }
  return false;
}

export interface PhoneOptions {
  /**
   * Simulates a device on which Talvoran has just been installed: signed out, with the keyboard
   * disabled and without permissions.
   */
  asNew?: boolean;
  /** Overrides for the stored app settings. */
  appSettings?: Partial<AppSettings>;
  /** Folder of the simulator build to open, for example the build with the test pages. */
  webBuildFolder?: string;
}

/** Starts a simulated phone with its own server and data folder, and opens it in the browser. */
export async function launchPhone(
  settings: SettingsChange = {},
  { asNew, appSettings, webBuildFolder = WEB_BUILD_FOLDER }: PhoneOptions = {},
): Promise<PhoneInBrowser> {
  const dataPath = mkdtempSync(join(tmpdir(), "phone-"));
  const dataFolder = new DataFolder(dataPath);
  dataFolder.clear(asNew);
  const seedPhone = () => seedDemoPhone(dataFolder, talvoranServer, ["en-US:qwerty"]);
  const pageServer = await startPageServer(
    new LocalBackend(dataFolder, seedPhone),
    webBuildFolder,
    0,
  );
  const simulatorPort = Number(new URL(pageServer.address).port);
  const talvoranServer = await startTalvoranServer({ simulatorPort });
  await seedPhone();
  if (appSettings) {
    const storedSettings = dataFolder.get("local", "app-settings") as Partial<AppSettings>;
    dataFolder.set("local", "app-settings", { ...storedSettings, ...appSettings });
  }
  const browser = await openBrowser();
  const context = await browser.newContext({ viewport: VIEWPORT, hasTouch: true });
  // The compiler adds calls to a helper named `__name`. Define it in the page, too, for the
  // functions that tests run there.
  await context.addInitScript("globalThis.__name = (named) => named");
  const page = await context.newPage();
  const errors: string[] = [];
  page.on("pageerror", (error) => errors.push(error.stack ?? error.message));
  page.on("console", (message) => {
    if (message.type() === "error") errors.push(message.text());
  });
  await page.goto(pageServer.address);
  const devtools = await context.newCDPSession(page);
  const phone = new PhoneInBrowser(page, talvoranServer, dataPath, devtools, errors, async () => {
    await browser.close();
    await pageServer.close();
    await talvoranServer.close();
    rmSync(dataPath, { recursive: true, force: true });
  });
  await page.evaluate(() => window.phone.ready);
  await page.evaluate((change) => window.phone.set(change), { locales: ["en-US"], ...settings });
  return phone;
}

export class PhoneInBrowser {
  readonly #activeTouches = new Map<number, Point>();

  constructor(
    readonly page: Page,
    /** The phone's own development server. Use `server.control` to change its responses. */
    readonly server: TalvoranServer,
    /** Folder on the computer with the simulated phone's files and stored values. */
    readonly dataPath: string,
    private readonly devtools: CDPSession,
    /** Uncaught errors, and all errors in the browser's console, such as failed requests. */
    readonly errors: string[],
    readonly close: () => Promise<void>,
  ) {}

  get keyboard() {
    return this.page.frameLocator("iframe[title=Keyboard]");
  }

  get mainApp() {
    return this.page.frameLocator("iframe[title=Talvoran]");
  }

  /** Opens the notes app with this text, and waits until the keyboard is open. */
  async openNote(text = "", selectionStart?: number, selectionEnd?: number): Promise<void> {
    await this.page.evaluate(
      ([text, selectionStart, selectionEnd]) =>
        window.phone.notes.set(text, selectionStart, selectionEnd),
      [text, selectionStart, selectionEnd] as const,
    );
    await this.waitForAnimations(".keyboard");
  }

  getNoteText(): Promise<string> {
    return this.page.evaluate(() => window.phone.notes.state().text);
  }

  /** Waits until the element's animations have ended. */
  async waitForAnimations(selector: string): Promise<void> {
    await this.page.evaluate(async (selector) => {
      // Wait two frames for pending changes to render and their animations to start.
      for (const _ of [1, 2]) await new Promise(requestAnimationFrame);
      const element = document.querySelector(selector);
      await Promise.all(element?.getAnimations().map((animation) => animation.finished) ?? []);
    }, selector);
  }

  /** Returns the center of the key or button with this label. */
  async getKeyCenter(label: string): Promise<Point> {
    // Exclude the adjacent keyboard pages, which are hidden but may contain the same label.
    const visibleElements = this.keyboard.locator(':not([aria-hidden="true"] *)');
    return getCenter(visibleElements.and(this.keyboard.getByLabel(label, { exact: true })));
  }

  /** Opens a main app screen with a text field, and returns the field. */
  async openMainAppTextField(): Promise<Locator> {
    await this.page.evaluate(() => window.phone.open("talvoran://translation-language"));
    const field = this.mainApp.getByPlaceholder("Search language");
    await field.waitFor();
    return field;
  }

  /** Opens the sign-in website from the main app's welcome screen, and focuses the email field. */
  async openSignInPage(): Promise<FrameLocator> {
    const { mainApp, page } = this;
    await this.tap(
      await getStableCenter(mainApp.getByRole("button", { name: "Continue with email" }).last()),
    );
    const signInPage = page.frameLocator(".web-page iframe");
    // Tap until the field has the focus, because the browser may not deliver touches to a
    // cross-origin page that has just loaded.
    do await this.tap(await getStableCenter(signInPage.getByRole("textbox")));
    while ((await signInPage.locator("input:focus").count()) === 0);
    return signInPage;
  }

  /** Opens the sign-in website from the main app's welcome screen, and signs in. */
  async signIn(email: string): Promise<void> {
    const signInPage = await this.openSignInPage();
    await this.page.keyboard.type(email);
    await this.tap(await getStableCenter(signInPage.getByRole("button")));
  }

  /** Switches to the keyboard page with this index. By default, page 0 is the voice page. */
  async switchKeyboardPage(pageIndex: number): Promise<void> {
    await this.tap(await getCenter(this.keyboard.getByTestId(`page-${pageIndex}`)));
    await this.keyboard
      .locator(`[data-testid="page-${pageIndex}"][aria-selected="true"]`)
      .waitFor();
  }

  /**
   * Replaces the user's keyboards with these input methods, for example "de-DE:qwertz". Then opens
   * an empty note and switches to the first input method.
   */
  async openInputMethods(...inputMethodIds: string[]): Promise<void> {
    const keyboardSettings = createKeyboardSettings(inputMethodIds);
    const userInfo = await this.page.evaluate(() => window.phone.storage.get("userInfo"));
    const { user_id } = userInfo as { user_id: string };
    const { version } = this.server.accounts.setKeyboardSettings(user_id, keyboardSettings);
    await this.page.evaluate(
      (snapshot) => {
        window.phone.keyboard.hide();
        // The keyboard reads this setting when it opens. `openNote` reopens it below.
        return window.phone.storage.set("clientSettings.keyboard_settings", snapshot);
      },
      { ...keyboardSettings, updated_at: version },
    );
    await this.openNote();
    await this.switchKeyboardPage(1);
  }

  async touchDown(point: Point, fingerId = 0): Promise<void> {
    this.#activeTouches.set(fingerId, point);
    await this.#dispatchTouchEvent("touchStart", [...this.#activeTouches]);
  }

  async touchMove(point: Point, fingerId = 0): Promise<void> {
    this.#activeTouches.set(fingerId, point);
    await this.#dispatchTouchEvent("touchMove", [...this.#activeTouches]);
  }

  async touchUp(fingerId = 0): Promise<void> {
    const point = this.#activeTouches.get(fingerId);
    this.#activeTouches.delete(fingerId);
    // `touchEnd` expects the touches that have ended. An empty list ends all touches.
    await this.#dispatchTouchEvent(
      "touchEnd",
      point && this.#activeTouches.size > 0 ? [[fingerId, point]] : [],
    );
  }

  /** Cancels all touches, as Android does when a phone call comes in. */
  async cancelTouches(): Promise<void> {
    this.#activeTouches.clear();
    await this.#dispatchTouchEvent("touchCancel", []);
  }

  /**
   * Sends touch-down and touch-up together, because a delay between them could cause a long press.
   */
  async tap(point: Point): Promise<void> {
    await Promise.all([this.touchDown(point), this.touchUp()]);
    lastTap = { ...point, time: performance.now() };
  }

  /**
   * Taps with the given event timestamp, in seconds. A timestamp in the past simulates a busy
   * device that delivers touch events late.
   */
  async tapAtTime(point: Point, timestamp: number): Promise<void> {
    const type = "Input.dispatchTouchEvent";
    await this.devtools.send(type, { type: "touchStart", touchPoints: [point], timestamp });
    await this.devtools.send(type, { type: "touchEnd", touchPoints: [], timestamp });
  }

  /**
   * Simulates a short tap on a busy device: it lasts 60 ms according to its timestamps, but the
   * page receives the touch-up event only after `releaseDelayMs`. Throttles the CPU in the
   * meantime.
   */
  async tapWithLateRelease(point: Point, releaseDelayMs: number): Promise<void> {
    const type = "Input.dispatchTouchEvent";
    const timestamp = Date.now() / 1000;
    await this.devtools.send("Emulation.setCPUThrottlingRate", { rate: 4 });
    await this.devtools.send(type, { type: "touchStart", touchPoints: [point], timestamp });
    await setTimeout(releaseDelayMs);
    await this.devtools.send(type, {
      type: "touchEnd",
      touchPoints: [],
      timestamp: timestamp + 0.06,
    });
    await this.devtools.send("Emulation.setCPUThrottlingRate", { rate: 1 });
  }

  /** Swipes horizontally. A negative distance means a swipe to the left. */
  swipeHorizontally(start: Point, distance: number): Promise<void> {
    return this.drag(start, { x: distance, y: 0 });
  }

  /** Drags in ten steps, so that the app receives many move events, as from a real finger. */
  async drag(start: Point, distance: Point): Promise<void> {
    const stepCount = 10;
    const getDragPoint = (step: number) => {
      const progress = step / stepCount;
      return { x: start.x + progress * distance.x, y: start.y + progress * distance.y };
    };
    // Send the first events together, because a pause near the starting point would cause a long
    // press.
    await Promise.all([
      this.touchDown(start),
      this.touchMove(getDragPoint(1)),
      this.touchMove(getDragPoint(2)),
    ]);
    for (let step = 3; step <= stepCount; step++) await this.touchMove(getDragPoint(step));
    await this.touchUp();
  }

  #dispatchTouchEvent(
    type: "touchStart" | "touchMove" | "touchEnd" | "touchCancel",
    touches: [number, Point][],
  ) {
    const touchPoints = touches.map(([id, point]) => ({ id, ...point }));
    return this.devtools.send("Input.dispatchTouchEvent", { type, touchPoints });
  }
}
