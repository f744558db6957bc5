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
import { WEB_FOLDER } from "../phone/build";
import type { SettingsChange } from "../phone/contract";
import { DataFolder } from "../phone/process/DataFolder";
import { keyboardsOf } from "../phone/process/keyboardsOf";
import { LocalComputer } from "../phone/process/LocalComputer";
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
const WITHOUT = [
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

export const BROWSER = {
  executablePath: process.env.CHROMIUM ?? "/usr/bin/chromium",
  args: [
    `--disable-features=${WITHOUT}`,
    "--disable-background-networking",
    "--use-fake-device-for-media-stream",
    "--use-fake-ui-for-media-stream",
  ],
  // As people have it, a page that they leave is kept for their way back.
  ignoreDefaultArgs: ["--disable-back-forward-cache"],
};

/** The tests share one, in which each phone has profile and storage of its own. */
function openBrowser(): Promise<Browser> {
  const { SHARED_BROWSER } = process.env;
  return SHARED_BROWSER ? chromium.connect(SHARED_BROWSER) : chromium.launch(BROWSER);
}

/** Of something that is drawn, in the page's coordinates. */
export async function getCenter(drawn: Locator): Promise<Point> {
  for (;;) {
    await drawn.waitFor();
    const box = await drawn.boundingBox();
    // It may be replaced in between.
    if (box) return { x: box.x + box.width / 2, y: box.y + box.height / 2 };
  }
}

/** The same, once it has come to where it stays and nothing on its way out lies over it. */
export async function getStableCenter(drawn: Locator): Promise<Point> {
  do await drawn.waitFor();
  while (!(await drawn.evaluate(comesToRest)));
  const point = await getCenter(drawn);
  // Sooner, a press in the same place would still be the one on the button before, or the one
  // that has opened the app.
  const isNear = Math.hypot(point.x - lastTap.x, point.y - lastTap.y) < 40;
  if (isNear) await setTimeout(Math.max(0, lastTap.time + 450 - performance.now()));
  if (await drawn.page().evaluate(hasJustCome)) await setTimeout(450);
  return point;
}

const hasJustCome = () =>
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
async function comesToRest(element: Element): Promise<boolean> {
  // Its app's frame may move as well.
  const place = () => {
    let { left, top } = element.getBoundingClientRect();
    for (let inner: Window = window; inner.frameElement; inner = inner.parent) {
      const frame = inner.frameElement.getBoundingClientRect();
      left += frame.left;
      top += frame.top;
    }
    return `${left} ${top}`;
  };
  const isOnTop = () => {
    const { left, top, width, height } = element.getBoundingClientRect();
    const touched = element.ownerDocument.elementFromPoint(left + width / 2, top + height / 2);
    return touched && (touched.contains(element) || element.contains(touched));
  };
  // Timers of the phone's own page: those of an app stand still while another one is in front.
  let page: Window = window;
  while (page.frameElement) page = page.parent;
  for (let before = ""; element.isConnected; ) {
    const now = place();
    if (now === before && isOnTop()) return true;
    before = now;
    await new Promise((resolve) => page.setTimeout(resolve, 50));
    // On a busy machine nothing may have been drawn meanwhile, and so nothing moved.
    for (const _ of [1, 2]) await new Promise((resolve) => page.requestAnimationFrame(resolve));
  }
  return false;
}

export interface PhoneKind {
  /** Talvoran has just been installed: signed out, keyboard off, nothing allowed. */
  asNew?: boolean;
  /** What has been chosen on it before. */
  appSettings?: Partial<AppSettings>;
  /** Another build of the phone's page. */
  webFolder?: string;
}

/** A phone of its own, worked with fingers. */
export async function startPhone(
  settings: SettingsChange = {},
  { asNew, appSettings, webFolder = WEB_FOLDER }: PhoneKind = {},
): Promise<PhoneInBrowser> {
  const folder = mkdtempSync(join(tmpdir(), "phone-"));
  const data = new DataFolder(folder);
  data.empty(asNew);
  const setUp = () => seedDemoPhone(data, talvoran, ["en-US:qwerty"]);
  const server = await startPageServer(new LocalComputer(data, setUp), webFolder, 0);
  const simulatorPort = Number(new URL(server.address).port);
  const talvoran = await startTalvoranServer({ simulatorPort });
  await setUp();
  if (appSettings) {
    const stored = data.get("local", "app-settings") as Partial<AppSettings>;
    data.set("local", "app-settings", { ...stored, ...appSettings });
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
  await page.goto(server.address);
  const devtools = await context.newCDPSession(page);
  const phone = new PhoneInBrowser(page, talvoran, folder, devtools, errors, async () => {
    await browser.close();
    await server.close();
    await talvoran.close();
    rmSync(folder, { recursive: true, force: true });
  });
  await page.evaluate(() => window.phone.ready);
  await page.evaluate((change) => window.phone.set(change), { locales: ["en-US"], ...settings });
  return phone;
}

export class PhoneInBrowser {
  readonly #down = new Map<number, Point>();

  constructor(
    readonly page: Page,
    /** Where both apps are signed in, with its switches. */
    readonly server: TalvoranServer,
    /** Where its files lie on the computer. */
    readonly folder: string,
    private readonly devtools: CDPSession,
    /** What the page complained of. */
    readonly errors: string[],
    readonly close: () => Promise<void>,
  ) {}

  get keyboard() {
    return this.page.frameLocator("iframe[title=Keyboard]");
  }

  get main() {
    return this.page.frameLocator("iframe[title=Talvoran]");
  }

  /** Opens the notes with this text and brings the keyboard up. */
  async write(text = "", start?: number, end?: number): Promise<void> {
    await this.page.evaluate(([text, start, end]) => window.phone.notes.set(text, start, end), [
      text,
      start,
      end,
    ] as const);
    await this.settled(".keyboard");
  }

  text(): Promise<string> {
    return this.page.evaluate(() => window.phone.notes.state().text);
  }

  /** Waits until the element's movement has ended. */
  async settled(selector: string): Promise<void> {
    await this.page.evaluate(async (selector) => {
      // What was just asked for is drawn by then, and its movement has begun.
      for (const _ of [1, 2]) await new Promise(requestAnimationFrame);
      const element = document.querySelector(selector);
      await Promise.all(element?.getAnimations().map((each) => each.finished) ?? []);
    }, selector);
  }

  /** The middle of something drawn in the keyboard. */
  async key(label: string): Promise<Point> {
    // The pages on either side may have the same.
    const inView = this.keyboard.locator(':not([aria-hidden="true"] *)');
    return getCenter(inView.and(this.keyboard.getByLabel(label, { exact: true })));
  }

  /** A text field of the main app's own, in front. */
  async showMainField(): Promise<Locator> {
    await this.page.evaluate(() => window.phone.open("talvoran://translation-language"));
    const field = this.main.getByPlaceholder("Search language");
    await field.waitFor();
    return field;
  }

  /** From the main app's first page to the website where people sign in. */
  async openWebsite(): Promise<FrameLocator> {
    const { main, page } = this;
    await this.tap(
      await getStableCenter(main.getByRole("button", { name: "Continue with email" }).last()),
    );
    const website = page.frameLocator(".web-page iframe");
    // To a page of another origin that has just been loaded, the browser brings no touch.
    do await this.tap(await getStableCenter(website.getByRole("textbox")));
    while ((await website.locator("input:focus").count()) === 0);
    return website;
  }

  /** From the main app's first page over the website and back. */
  async signIn(email: string): Promise<void> {
    const website = await this.openWebsite();
    await this.page.keyboard.type(email);
    await this.tap(await getStableCenter(website.getByRole("button")));
  }

  /** Goes to a page of the keyboard; the first one is for speaking. */
  async showPage(index: number): Promise<void> {
    await this.tap(await getCenter(this.keyboard.getByTestId(`page-${index}`)));
    await this.keyboard.locator(`[data-testid="page-${index}"][aria-selected="true"]`).waitFor();
  }

  /**
   * The keyboard of one input method, such as "de-DE:qwertz", and no other but those
   * that are named after it, beside the page for speaking. Opens an empty note.
   */
  async showKeyboard(...ids: string[]): Promise<void> {
    const settings = keyboardsOf(ids);
    const userInfo = await this.page.evaluate(() => window.phone.storage.get("userInfo"));
    const { user_id } = userInfo as { user_id: string };
    const { version } = this.server.accounts.setKeyboardSettings(user_id, settings);
    await this.page.evaluate(
      (snapshot) => {
        window.phone.keyboard.hide();
        // The list is read at every showing.
        return window.phone.storage.set("clientSettings.keyboard_settings", snapshot);
      },
      { ...settings, updated_at: version },
    );
    await this.write();
    await this.showPage(1);
  }

  async press(point: Point, finger = 0): Promise<void> {
    this.#down.set(finger, point);
    await this.#touch("touchStart", [...this.#down]);
  }

  async slide(point: Point, finger = 0): Promise<void> {
    this.#down.set(finger, point);
    await this.#touch("touchMove", [...this.#down]);
  }

  async lift(finger = 0): Promise<void> {
    const point = this.#down.get(finger);
    this.#down.delete(finger);
    // The browser wants the fingers that end; with none named, all of them do.
    await this.#touch("touchEnd", point && this.#down.size > 0 ? [[finger, point]] : []);
  }

  /** The system takes every finger away, as when a call comes in. */
  async takeFingersAway(): Promise<void> {
    this.#down.clear();
    await this.#touch("touchCancel", []);
  }

  /** In one go: on a busy machine the finger would stay too long, and hold what it touches. */
  async tap(point: Point): Promise<void> {
    await Promise.all([this.press(point), this.lift()]);
    lastTap = { ...point, time: performance.now() };
  }

  /** At that time, in seconds: a busy phone hears of it later. */
  async tapAt(point: Point, timestamp: number): Promise<void> {
    const type = "Input.dispatchTouchEvent";
    await this.devtools.send(type, { type: "touchStart", touchPoints: [point], timestamp });
    await this.devtools.send(type, { type: "touchEnd", touchPoints: [], timestamp });
  }

  /** A tap of 60 ms on a slow processor, which hears of its end only after so many. */
  async tapUnheard(point: Point, milliseconds: number): Promise<void> {
    const type = "Input.dispatchTouchEvent";
    const timestamp = Date.now() / 1000;
    await this.devtools.send("Emulation.setCPUThrottlingRate", { rate: 4 });
    await this.devtools.send(type, { type: "touchStart", touchPoints: [point], timestamp });
    await setTimeout(milliseconds);
    await this.devtools.send(type, {
      type: "touchEnd",
      touchPoints: [],
      timestamp: timestamp + 0.06,
    });
    await this.devtools.send("Emulation.setCPUThrottlingRate", { rate: 1 });
  }

  /** Across the keyboard. */
  swipe(from: Point, distance: number): Promise<void> {
    return this.pull(from, { x: distance, y: 0 });
  }

  /** A finger shows more than two places on its way. */
  async pull(from: Point, distance: Point): Promise<void> {
    const steps = 10;
    const at = (step: number) => {
      const way = step / steps;
      return { x: from.x + way * distance.x, y: from.y + way * distance.y };
    };
    // Together: a finger that rests near where it came down would hold what lies there.
    await Promise.all([this.press(from), this.slide(at(1)), this.slide(at(2))]);
    for (let step = 3; step <= steps; step++) await this.slide(at(step));
    await this.lift();
  }

  #touch(
    type: "touchStart" | "touchMove" | "touchEnd" | "touchCancel",
    fingers: [number, Point][],
  ) {
    const touchPoints = fingers.map(([id, point]) => ({ id, ...point }));
    return this.devtools.send("Input.dispatchTouchEvent", { type, touchPoints });
  }
}
