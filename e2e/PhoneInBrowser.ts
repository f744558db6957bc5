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
 * Browser features that are turned off. The first four load web pages for the address bar of each
 * new window, which slows down every test. Chromium uses only the last `--disable-features`
 * argument, so this list repeats those of Playwright's entries that matter here.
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
  // Playwright turns off the back/forward cache. Users' browsers have one, so the simulator is
  // tested with it.
  ignoreDefaultArgs: ["--disable-back-forward-cache"],
};

/** Connects to the browser that all tests share. Benchmarks and scripts launch their own. */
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
    // If there is no box, the element has just been removed. Another one may replace it.
    if (box) return { x: box.x + box.width / 2, y: box.y + box.height / 2 };
  }
}

/**
 * Returns an element's center once it has stopped moving, nothing covers it, and the apps accept a
 * tap there.
 */
export async function getStableCenter(locator: Locator): Promise<Point> {
  do await locator.waitFor();
  while (!(await locator.evaluate(waitUntilStable)));
  const point = await getCenter(locator);
  // The apps ignore the second tap of a double tap. After they have appeared, they also ignore taps
  // for a moment, because the user may have meant what was there before.
  const isNearLastTap = Math.hypot(point.x - lastTap.x, point.y - lastTap.y) < 40;
  if (isNearLastTap) await setTimeout(Math.max(0, lastTap.time + 450 - performance.now()));
  if (await locator.page().evaluate(hasAppJustOpened)) await setTimeout(450);
  return point;
}

const hasAppJustOpened = () =>
  window.phone.log(Date.now() - 450).some(
    ({ name, detail }) =>
      name === "appStateDidChange" ||
      // On a busy machine, the app handles `appStateDidChange` much later. It then posts this
      // notification.
      (name === "NotificationBusModule.post" && String(detail) === "onAppDidActive") ||
      // The keyboard calls this when it appears.
      name === "KeyboardServiceModule.getHostAppBundleId",
  );

let lastTap = { x: 0, y: 0, time: 0 };

/**
 * Waits until nothing covers the element and it no longer moves. Returns false if it is removed
 * before that. Runs in the page, because each call from the test process would take about as long
 * as the animation.
 */
async function waitUntilStable(element: Element): Promise<boolean> {
  // Includes the positions of the frames, because the frame of an app may be moving, too.
  const getPosition = () => {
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
  const isOnTop = () => {
    const { left, top, width, height } = element.getBoundingClientRect();
    const topElement = element.ownerDocument.elementFromPoint(left + width / 2, top + height / 2);
    return topElement && (topElement.contains(element) || element.contains(topElement));
  };
  // Uses the timers of the simulator's page, because those of an app stop while it is in the
  // background.
  let phoneWindow: Window = window;
  while (phoneWindow.frameElement) phoneWindow = phoneWindow.parent;
  for (let previousPosition = ""; element.isConnected; ) {
    const position = getPosition();
    if (position === previousPosition && isOnTop()) return true;
    previousPosition = position;
    await new Promise((resolve) => phoneWindow.setTimeout(resolve, 50));
    // Waits for two rendered frames as well. On a busy machine, the browser may not have rendered
    // any in the meantime, so that a moving element seems to stand still.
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
  /** Values that replace those of the stored app settings. */
  appSettings?: Partial<AppSettings>;
  /** Folder with another build of the simulator's page, for example the one with the test pages. */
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
  // The TypeScript compiler inserts calls of `__name` into functions. Some functions of the tests
  // run in the page, so it must exist there, too.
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
    /** The server that both apps are signed in to. `server.control` changes its responses. */
    readonly server: TalvoranServer,
    /** The folder on the computer with the phone's files and stored values. */
    readonly dataPath: string,
    private readonly devtools: CDPSession,
    /** Uncaught errors and `console.error` messages of the page and both apps. */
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
      // After two frames, the latest changes are rendered and their animations have started.
      for (const _ of [1, 2]) await new Promise(requestAnimationFrame);
      const element = document.querySelector(selector);
      await Promise.all(element?.getAnimations().map((animation) => animation.finished) ?? []);
    }, selector);
  }

  /** Returns the center of the key or button with this label. */
  async getKeyCenter(label: string): Promise<Point> {
    // The hidden pages next to the current one may contain the same label.
    const visibleElements = this.keyboard.locator(':not([aria-hidden="true"] *)');
    return getCenter(visibleElements.and(this.keyboard.getByLabel(label, { exact: true })));
  }

  /** Opens a page of the main app that has a text field, and returns the field. */
  async openMainAppTextField(): Promise<Locator> {
    await this.page.evaluate(() => window.phone.open("talvoran://translation-language"));
    const field = this.mainApp.getByPlaceholder("Search language");
    await field.waitFor();
    return field;
  }

  /** Opens the sign-in website from the main app's first page, and focuses its text field. */
  async openSignInPage(): Promise<FrameLocator> {
    const { mainApp, page } = this;
    await this.tap(
      await getStableCenter(mainApp.getByRole("button", { name: "Continue with email" }).last()),
    );
    const signInPage = page.frameLocator(".web-page iframe");
    // The browser delivers no touches to a page of another origin that has just loaded, so this
    // repeats the tap until the field has the focus.
    do await this.tap(await getStableCenter(signInPage.getByRole("textbox")));
    while ((await signInPage.locator("input:focus").count()) === 0);
    return signInPage;
  }

  /** Signs in on the website, starting from the main app's first page. */
  async signIn(email: string): Promise<void> {
    const signInPage = await this.openSignInPage();
    await this.page.keyboard.type(email);
    await this.tap(await getStableCenter(signInPage.getByRole("button")));
  }

  /** Opens a page of the keyboard. The first one, with index 0, is the voice page. */
  async switchKeyboardPage(pageIndex: number): Promise<void> {
    await this.tap(await getCenter(this.keyboard.getByTestId(`page-${pageIndex}`)));
    await this.keyboard
      .locator(`[data-testid="page-${pageIndex}"][aria-selected="true"]`)
      .waitFor();
  }

  /**
   * Replaces the user's keyboards with the given input methods, such as "de-DE:qwertz". Then opens
   * an empty note and the page of the first input method.
   */
  async openInputMethods(...inputMethodIds: string[]): Promise<void> {
    const keyboardSettings = createKeyboardSettings(inputMethodIds);
    const userInfo = await this.page.evaluate(() => window.phone.storage.get("userInfo"));
    const { user_id } = userInfo as { user_id: string };
    const { version } = this.server.accounts.setKeyboardSettings(user_id, keyboardSettings);
    await this.page.evaluate(
      (snapshot) => {
        window.phone.keyboard.hide();
        // The keyboard reads the list each time it appears.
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
    // The browser expects a list of the touches that end. An empty list ends all of them.
    await this.#dispatchTouchEvent(
      "touchEnd",
      point && this.#activeTouches.size > 0 ? [[fingerId, point]] : [],
    );
  }

  /** Cancels all touches, as the system does when a call comes in. */
  async cancelTouches(): Promise<void> {
    this.#activeTouches.clear();
    await this.#dispatchTouchEvent("touchCancel", []);
  }

  /** Sends both events at once. Otherwise, the tap could become a long press on a busy machine. */
  async tap(point: Point): Promise<void> {
    await Promise.all([this.touchDown(point), this.touchUp()]);
    lastTap = { ...point, time: performance.now() };
  }

  /**
   * Taps with the given event time, in seconds. This simulates a busy device, which delivers touch
   * events late.
   */
  async tapAtTime(point: Point, timestamp: number): Promise<void> {
    const type = "Input.dispatchTouchEvent";
    await this.devtools.send(type, { type: "touchStart", touchPoints: [point], timestamp });
    await this.devtools.send(type, { type: "touchEnd", touchPoints: [], timestamp });
  }

  /**
   * Simulates a tap on a busy device: by the event times, it lasts 60 ms, but the page receives the
   * touch-up event only after `releaseDelayMs`. In the meantime, the processor is slowed down.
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

  /** Swipes across the keyboard, to the left if the distance is negative. */
  swipeHorizontally(start: Point, distance: number): Promise<void> {
    return this.drag(start, { x: distance, y: 0 });
  }

  /** Drags in ten steps, because a real finger also causes many move events. */
  async drag(start: Point, distance: Point): Promise<void> {
    const stepCount = 10;
    const getPoint = (step: number) => {
      const progress = step / stepCount;
      return { x: start.x + progress * distance.x, y: start.y + progress * distance.y };
    };
    // Sends the first events at once, because a finger that stays near its starting point would
    // start a long press.
    await Promise.all([
      this.touchDown(start),
      this.touchMove(getPoint(1)),
      this.touchMove(getPoint(2)),
    ]);
    for (let step = 3; step <= stepCount; step++) await this.touchMove(getPoint(step));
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
