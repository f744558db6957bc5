import { readFileSync } from "node:fs";
import { setTimeout } from "node:timers/promises";
import type { PhoneInBrowser, Point } from "../PhoneInBrowser";
import { LINKS } from "./links";
import { focusAt, pressFocused, readScreen, type Seen } from "./look";
import { fill, findContradictions } from "./untruths";

export type Step =
  /** One of the controls that are to be seen, counted round. */
  | {
      does: "press";
      which: number;
      how: "with a finger" | "twice" | "without a finger" | "by a key";
    }
  | { does: "follow"; link: string }
  | { does: "go back" }
  /** In hundredths of the screen. */
  | { does: "swipe"; from: [number, number]; to: [number, number] }
  | { does: "look at"; app: "notes" | "home" }
  | { does: "have"; network: "none" | "slow" | "good" };

type Box = Point & { width: number; height: number };

/** For whatever a step begins. */
const PATIENCE = 5000;
const SLOW = 1500;
/** For a window over the page that is left. */
const LEAVING = 600;
/** What is tapped sooner belongs to a double tap. */
const AFTER_TAP = 450;

/** The network comes and goes, and this build has no key for the reports on newcomers. */
const EXPECTED = /WebSocket error event|No internet connection|missing_public_key/;

/** Goes through the main app, and is content with no page that is broken, untrue or closed. */
export class RandomUser {
  readonly #way: string[] = [];
  /** Or, without a tap, when the app came to the front. */
  #tappedAt = 0;

  private constructor(
    private readonly phone: PhoneInBrowser,
    private readonly screen: Box,
  ) {}

  /** Through the app and out of it again. */
  static async walk(phone: PhoneInBrowser, steps: Step[]): Promise<void> {
    const screen = await phone.page.locator(".screen").boundingBox();
    if (!screen) throw new Error("There is no phone.");
    const visitor = new RandomUser(phone, screen);
    try {
      await visitor.#arrive();
      for (const step of steps) await visitor.#take(step);
      await visitor.#leave();
    } catch (error) {
      throw new Error(`The way there: ${visitor.#way.join(", ")}.`, { cause: error });
    }
  }

  async #arrive(): Promise<void> {
    await this.#comeToApp();
    await this.#until("No page is there.", async () => (await this.#see()).controls.length > 0);
    await fill(this.phone);
  }

  async #take(step: Step): Promise<void> {
    await this.#comeToApp();
    await this.#do(step);
    await this.#check();
  }

  async #do(step: Step): Promise<void> {
    switch (step.does) {
      case "press":
        await this.#press(step);
        break;
      case "follow":
        await this.#follow(step.link);
        break;
      case "go back":
        await this.#goBack();
        break;
      case "swipe": {
        const [from, to] = [this.#at(...step.from), this.#at(...step.to)];
        this.#way.push(`swipe from ${step.from} to ${step.to}`);
        await this.phone.pull(from, { x: to.x - from.x, y: to.y - from.y });
        break;
      }
      case "look at":
        this.#way.push(`look at ${step.app}`);
        await this.phone.page.evaluate((app) => window.phone.show(app), step.app);
        break;
      case "have":
        this.#way.push(`have ${step.network} network`);
        await this.#setNetwork(step.network);
    }
  }

  /** By the back control alone. */
  async #leave(): Promise<void> {
    await this.#comeToApp();
    for (let pages = 0; pages < 20; pages++) {
      if ((await this.#front()) !== "main") return;
      await this.#goBack();
    }
    this.#complain("The way back has no end.");
  }

  async #press({ which, how }: Extract<Step, { does: "press" }>): Promise<void> {
    await setTimeout(Math.max(0, this.#tappedAt + AFTER_TAP - Date.now()));
    const before = await this.#rest();
    const control = before.controls[which % before.controls.length];
    if (!control) return;
    this.#way.push(`press ${control.role} "${control.name.slice(0, 40)}" ${how}`);
    const place = { x: control.x, y: control.y };
    if (how === "with a finger" || how === "twice") {
      await this.phone.tap(place);
      if (how === "twice") await this.phone.tap(place);
      this.#tappedAt = Date.now();
    } else {
      await this.phone.page.evaluate(focusAt, place);
      if (how === "by a key") await this.phone.page.keyboard.press("Enter");
      else await this.phone.page.evaluate(pressFocused);
    }
    if (how === "twice") return;
    if (control.isChosen || control.role === "input" || control.role === "textarea") return;
    const picture = JSON.stringify(before);
    await this.#until("Nothing happens.", async () => {
      if (await this.#isElsewhere()) return true;
      return JSON.stringify(await this.#see()) !== picture;
    });
  }

  async #follow(link: string): Promise<void> {
    this.#way.push(`follow ${link}`);
    const wasCovered = (await this.#rest()).isCovered;
    await this.phone.page.evaluate((link) => window.phone.open(`talvoran://${link}`), link);
    // Nobody is signed in any more: no link leads past that page.
    if (!(await this.#stored("userInfo"))) return;
    const title = await this.#text(LINKS.get(link) ?? "");
    const isTab = link.startsWith("main/");
    // What lies over a page stays there when a link leads to the same one.
    if (wasCovered) await setTimeout(LEAVING);
    while (wasCovered && (await this.#rest()).isCovered) await this.#goBack();
    await this.#until(`"${title}" does not come.`, async () => {
      const { texts, controls } = await this.#see();
      return isTab
        ? controls.some(({ name, isChosen }) => name === title && isChosen)
        : texts.includes(title) && !controls.some(({ role }) => role === "tab");
    });
  }

  async #goBack(): Promise<void> {
    this.#way.push("go back");
    const before = JSON.stringify(await this.#rest());
    await this.phone.page.evaluate(() => window.phone.back());
    await this.#until("The page cannot be left.", async () => {
      return (await this.#isElsewhere()) || JSON.stringify(await this.#see()) !== before;
    });
  }

  async #check(): Promise<void> {
    const errors = this.phone.errors.filter((error) => !EXPECTED.test(error));
    if (errors.length > 0) this.#complain(errors.join("\n"));
    if ((await this.#front()) !== "main") return;
    // What moves may pass over something else.
    let faults: string[] = [];
    await this.#until(
      () => faults.join("\n"),
      async () => {
        const seen = await this.#rest();
        faults = [
          ...seen.faults,
          ...(await findContradictions(this.phone, seen, (key) => this.#text(key))),
        ];
        return faults.length === 0;
      },
    );
  }

  /** From other apps, and from what the phone itself shows over this one. */
  async #comeToApp(): Promise<void> {
    const { page } = this.phone;
    const wasElsewhere = await this.#isElsewhere();
    for (let tries = 0; tries < 5 && (await this.#isElsewhere()); tries++) {
      if ((await this.#front()) === "main") await page.evaluate(() => window.phone.back());
      else await page.evaluate(() => window.phone.show("main"));
      await setTimeout(50);
    }
    if (wasElsewhere) this.#tappedAt = Date.now();
  }

  #front() {
    return this.phone.page.locator(".phone").getAttribute("data-front");
  }

  async #isElsewhere(): Promise<boolean> {
    const windows = this.phone.page.locator(".prompt, .share-sheet, .web-page iframe");
    return (await this.#front()) !== "main" || (await windows.count()) > 0;
  }

  async #setNetwork(network: "none" | "slow" | "good"): Promise<void> {
    await this.phone.page.evaluate((online) => window.phone.set({ online }), network !== "none");
    this.phone.server.control.reset();
    if (network === "slow") {
      this.phone.server.control.addRule({ path: "*", times: 0, delay: SLOW });
    }
  }

  #at(x: number, y: number): Point {
    const { width, height } = this.screen;
    return { x: this.screen.x + (x / 100) * width, y: this.screen.y + (y / 100) * height };
  }

  /** In which nothing moves any more: what takes no press is about to go, however still it looks. */
  async #rest(): Promise<Seen> {
    let before = "";
    for (const end = Date.now() + PATIENCE; ; ) {
      const seen = await this.#see();
      const now = JSON.stringify(seen);
      if ((now === before && seen.controls.length > 0) || Date.now() > end) return seen;
      before = now;
      await setTimeout(60);
    }
  }

  #see(): Promise<Seen> {
    return this.phone.page.evaluate(readScreen);
  }

  #stored(key: string): Promise<unknown> {
    return this.phone.page.evaluate((key) => window.phone.storage.get(key), key);
  }

  /** In the language that the app speaks at the moment. */
  async #text(key: string): Promise<string> {
    const [language = "en"] = ((await this.#stored("interfaceLanguageTags")) ?? []) as string[];
    const table = language.startsWith("en") ? "en" : language;
    return JSON.parse(readFileSync(`src/locales/main/${table}.json`, "utf8"))[key];
  }

  async #until(fault: string | (() => string), isSo: () => Promise<boolean>): Promise<void> {
    for (const end = Date.now() + PATIENCE; !(await isSo()); await setTimeout(60)) {
      if (Date.now() > end) this.#complain(typeof fault === "string" ? fault : fault());
    }
  }

  #complain(fault: string): never {
    throw new Error(fault);
  }
}
