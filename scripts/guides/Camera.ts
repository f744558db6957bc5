import type { CDPSession, Locator, Page } from "playwright-core";

export interface Frame {
  /** A PNG file. */
  picture: Buffer;
  /** In milliseconds. */
  duration: number;
}

/** Between two pictures of something that moves, in milliseconds. */
const STEP = 40;

const FINGER = `
  position: absolute; z-index: 9; width: 44px; height: 44px; margin: -22px; border-radius: 22px;
  background: rgb(29 34 48 / 22%); box-shadow: 0 0 0 1.5px rgb(255 255 255 / 70%);
  pointer-events: none;`;

/** Films an element picture by picture, so that the film runs smoothly however slow the machine is. */
export class Camera {
  readonly frames: Frame[] = [];
  #finger = { x: 0, y: 0 };

  private constructor(
    private readonly page: Page,
    private readonly devtools: CDPSession,
    private readonly scene: Locator,
  ) {}

  static async on(page: Page, devtools: CDPSession, scene: Locator): Promise<Camera> {
    // From now on animations move only when they are told to.
    await devtools.send("Animation.enable");
    await devtools.send("Animation.setPlaybackRate", { playbackRate: 0 });
    const camera = new Camera(page, devtools, scene);
    const { width, height } = await camera.#box();
    camera.#finger = { x: width * 0.62, y: height + 30 };
    await scene.evaluate((element, style) => {
      const finger = document.createElement("div");
      finger.id = "finger";
      finger.style.cssText = style;
      element.append(finger);
    }, FINGER);
    await camera.#point(camera.#finger, 1);
    return camera;
  }

  async hold(duration: number): Promise<void> {
    await this.#shoot(duration);
  }

  /** Lets everything move. */
  async run(duration: number): Promise<void> {
    for (let time = 0; time < duration; time += STEP) {
      await this.#advance();
      await this.#shoot(STEP);
    }
  }

  async tap(target: Locator): Promise<void> {
    const [scene, box] = [await this.#box(), await target.boundingBox()];
    if (!box) throw new Error(`Nothing to tap: ${target}`);
    const from = this.#finger;
    const to = { x: box.x + box.width / 2 - scene.x, y: box.y + box.height / 2 - scene.y };
    const steps = 16;
    for (let step = 1; step <= steps; step++) {
      const way = 1 - (1 - step / steps) ** 3;
      const place = { x: from.x + (to.x - from.x) * way, y: from.y + (to.y - from.y) * way };
      await this.#point(place, 1);
      await this.#shoot(STEP);
    }
    this.#finger = to;
    await this.#shoot(200);
    for (const size of [0.85, 0.75]) {
      await this.#point(to, size);
      await this.#shoot(STEP);
    }
    await target.click({ force: true });
    for (const size of [0.85, 1]) {
      await this.#point(to, size);
      await this.#advance();
      await this.#shoot(STEP);
    }
  }

  /** Takes the finger out of the picture. */
  async leave(): Promise<void> {
    const { height } = await this.#box();
    const from = this.#finger;
    for (let step = 1; step <= 8; step++) {
      const way = (step / 8) ** 2;
      await this.#point({ x: from.x, y: from.y + (height + 30 - from.y) * way }, 1);
      await this.#advance();
      await this.#shoot(STEP);
    }
  }

  async #box() {
    const box = await this.scene.boundingBox();
    if (!box) throw new Error("There is nothing to film.");
    return box;
  }

  #point(place: { x: number; y: number }, size: number): Promise<void> {
    return this.page.evaluate(
      ([{ x, y }, size]) => {
        const finger = document.getElementById("finger");
        if (finger) finger.style.transform = `translate(${x}px, ${y}px) scale(${size})`;
      },
      [place, size] as const,
    );
  }

  #advance(): Promise<void> {
    return this.page.evaluate((step) => {
      for (const animation of document.getAnimations()) {
        const time = Number(animation.currentTime ?? 0) + step;
        const end = Number(animation.effect?.getComputedTiming().endTime ?? 0);
        animation.pause();
        if (time < end) animation.currentTime = time;
        else animation.finish();
      }
    }, STEP);
  }

  async #shoot(duration: number): Promise<void> {
    const clip = { ...(await this.#box()), scale: 1 };
    const options = { format: "png", optimizeForSpeed: true, clip } as const;
    const { data } = await this.devtools.send("Page.captureScreenshot", options);
    const picture = Buffer.from(data, "base64");
    const last = this.frames.at(-1);
    if (last?.picture.equals(picture)) last.duration += duration;
    else this.frames.push({ picture, duration });
  }
}
