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
 * A new window would load the pages of its address bar, which cost as much as a
 * phone. Only the last such list counts, so it repeats those of Playwright's that matter here.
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
  // As people have it, a page that they leave is kept for their way back.
  ignoreDefaultArgs: ["--disable-back-forward-cache"],
};

/** The tests share one, in which each phone has profile and storage of its own. */
function openBrowser(): Promise<Browser> {
  const { BROWSER_WS_ENDPOINT } = process.env;
  return BROWSER_WS_ENDPOINT
    ? chromium.connect(BROWSER_WS_ENDPOINT)
    : chromium.launch(BROWSER_LAUNCH_OPTIONS);
}

/** Of something that is drawn, in the page's coordinates. */
export async function getCenter(locator: Locator): Promise<Point> {
  for (;;) {
    await locator.waitFor();
    const box = await locator.boundingBox();
    // It may be replaced in between.
    if (box) return { x: box.x + box.width / 2, y: box.y + box.height / 2 };
  }
}

/** The same, once it has come to where it stays and nothing on its way out lies over it. */
export async function getStableCenter(locator: Locator): Promise<Point> {
  do await locator.waitFor();
  while (!(await locator.evaluate(waitUntilStable)));
  const point = await getCenter(locator);
  // Sooner, a press in the same place would still be the one on the button before, or the one
  // that has opened the app.
  const isNearLastTap = Math.hypot(point.x - lastTap.x, point.y - lastTap.y) < 40;
  if (isNearLastTap) await setTimeout(Math.max(0, lastTap.time + 450 - performance.now()));
  if (await locator.page().evaluate(hasAppJustOpened)) await setTimeout(450);
  return point;
}

const hasAppJustOpened = () =>
  window.phone.log(Date.now() - 450).some(
    ({ name, detail }) =>
      name === "appStateDidChange" ||
      // On a busy machine, the app handles that event much later. Then it calls this.
      (name === "NotificationBusModule.post" && String(detail) === "onAppDidActive") ||
      // The keyboard asks that as soon as it is drawn.
      name === "KeyboardServiceModule.getHostAppBundleId",
  );

let lastTap = { x: 0, y: 0, time: 0 };

/** Looks from within the page: from here, each look would take as long as the movement. */
async function waitUntilStable(element: Element): Promise<boolean> {
  // Its app's frame may move as well.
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
  // Timers of the phone's own page: those of an app stand still while another one is in front.
  let phoneWindow: Window = window;
  while (phoneWindow.frameElement) phoneWindow = phoneWindow.parent;
  for (let previousPosition = ""; element.isConnected; ) {
    const position = getPosition();
    if (position === previousPosition && isOnTop()) return true;
    previousPosition = position;
    await new Promise((resolve) => phoneWindow.setTimeout(resolve, 50));
    // On a busy machine nothing may have been drawn meanwhile, and so nothing moved.
    for (const _ of [1, 2])
      await new Promise((resolve) => phoneWindow.requestAnimationFrame(resolve));
  }
  return false;
}

export interface PhoneOptions {
  /** Talvoran has just been installed: signed out, keyboard off, nothing allowed. */
  asNew?: boolean;
  /** What has been chosen on it before. */
  appSettings?: Partial<AppSettings>;
  /** Another build of the phone's page. */
  webBuildFolder?: string;
}

/** A phone of its own, worked with fingers. */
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
  // Functions that the TypeScript runner has compiled call this when they run in the page.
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
    /** Where both apps are signed in, with its switches. */
    readonly server: TalvoranServer,
    /** Where its files lie on the computer. */
    readonly dataPath: string,
    private readonly devtools: CDPSession,
    /** What the page complained of. */
    readonly errors: string[],
    readonly close: () => Promise<void>,
  ) {}

  get keyboard() {
    return this.page.frameLocator("iframe[title=Keyboard]");
  }

  get mainApp() {
    return this.page.frameLocator("iframe[title=Talvoran]");
  }

  /** Opens the notes with this text and brings the keyboard up. */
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

  /** Waits until the element's movement has ended. */
  async waitForAnimations(selector: string): Promise<void> {
    await this.page.evaluate(async (selector) => {
      // What was just asked for is drawn by then, and its movement has begun.
      for (const _ of [1, 2]) await new Promise(requestAnimationFrame);
      const element = document.querySelector(selector);
      await Promise.all(element?.getAnimations().map((animation) => animation.finished) ?? []);
    }, selector);
  }

  /** The middle of something drawn in the keyboard. */
  async getKeyCenter(label: string): Promise<Point> {
    // The pages on either side may have the same.
    const visibleElements = this.keyboard.locator(':not([aria-hidden="true"] *)');
    return getCenter(visibleElements.and(this.keyboard.getByLabel(label, { exact: true })));
  }

  /** A text field of the main app's own, in front. */
  async openMainAppTextField(): Promise<Locator> {
    await this.page.evaluate(() => window.phone.open("talvoran://translation-language"));
    const field = this.mainApp.getByPlaceholder("Search language");
    await field.waitFor();
    return field;
  }

  /** From the main app's first page to the website where people sign in. */
  async openSignInPage(): Promise<FrameLocator> {
    const { mainApp, page } = this;
    await this.tap(
      await getStableCenter(mainApp.getByRole("button", { name: "Continue with email" }).last()),
    );
    const signInPage = page.frameLocator(".web-page iframe");
    // To a page of another origin that has just been loaded, the browser brings no touch.
    do await this.tap(await getStableCenter(signInPage.getByRole("textbox")));
    while ((await signInPage.locator("input:focus").count()) === 0);
    return signInPage;
  }

  /** From the main app's first page over the website and back. */
  async signIn(email: string): Promise<void> {
    const signInPage = await this.openSignInPage();
    await this.page.keyboard.type(email);
    await this.tap(await getStableCenter(signInPage.getByRole("button")));
  }

  /** Goes to a page of the keyboard; the first one is for speaking. */
  async switchKeyboardPage(pageIndex: number): Promise<void> {
    await this.tap(await getCenter(this.keyboard.getByTestId(`page-${pageIndex}`)));
    await this.keyboard
      .locator(`[data-testid="page-${pageIndex}"][aria-selected="true"]`)
      .waitFor();
  }

  /**
   * The keyboard of one input method, such as "de-DE:qwertz", and no other but those
   * that are named after it, beside the page for speaking. Opens an empty note.
   */
  async openInputMethods(...inputMethodIds: string[]): Promise<void> {
    const keyboardSettings = createKeyboardSettings(inputMethodIds);
    const userInfo = await this.page.evaluate(() => window.phone.storage.get("userInfo"));
    const { user_id } = userInfo as { user_id: string };
    const { version } = this.server.accounts.setKeyboardSettings(user_id, keyboardSettings);
    await this.page.evaluate(
      (snapshot) => {
        window.phone.keyboard.hide();
        // The list is read at every showing.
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
    // The browser wants the fingers that end; with none named, all of them do.
    await this.#dispatchTouchEvent(
      "touchEnd",
      point && this.#activeTouches.size > 0 ? [[fingerId, point]] : [],
    );
  }

  /** The system takes every finger away, as when a call comes in. */
  async cancelTouches(): Promise<void> {
    this.#activeTouches.clear();
    await this.#dispatchTouchEvent("touchCancel", []);
  }

  /** In one go: on a busy machine the finger would stay too long, and hold what it touches. */
  async tap(point: Point): Promise<void> {
    await Promise.all([this.touchDown(point), this.touchUp()]);
    lastTap = { ...point, time: performance.now() };
  }

  /** At that time, in seconds: a busy phone hears of it later. */
  async tapAtTime(point: Point, timestamp: number): Promise<void> {
    const type = "Input.dispatchTouchEvent";
    await this.devtools.send(type, { type: "touchStart", touchPoints: [point], timestamp });
    await this.devtools.send(type, { type: "touchEnd", touchPoints: [], timestamp });
  }

  /** A tap of 60 ms on a slow processor, which hears of its end only after so many. */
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

  /** Across the keyboard. */
  swipeHorizontally(start: Point, distance: number): Promise<void> {
    return this.drag(start, { x: distance, y: 0 });
  }

  /** A finger shows more than two places on its way. */
  async drag(start: Point, distance: Point): Promise<void> {
    const stepCount = 10;
    const getPoint = (step: number) => {
      const progress = step / stepCount;
      return { x: start.x + progress * distance.x, y: start.y + progress * distance.y };
    };
    // Together: a finger that rests near where it came down would hold what lies there.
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
