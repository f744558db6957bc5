import type { CDPSession, Locator, Page } from "playwright-core";

export interface RecordedFrame {
  /** Screenshot as a PNG file. */
  picture: Buffer;
  /** How long the frame is displayed, in milliseconds. */
  duration: number;
}

/** Time between two frames of an animation. */
const FRAME_INTERVAL_MS = 40;

const FINGER_STYLE = `
  position: absolute; z-index: 9; width: 44px; height: 44px; margin: -22px; border-radius: 22px;
  background: rgb(29 34 48 / 22%); box-shadow: 0 0 0 1.5px rgb(255 255 255 / 70%);
  pointer-events: none;`;

/**
 * Records an element frame by frame. Animations advance by a fixed step between two frames, so the
 * video is smooth even if the machine is slow.
 */
export class ScreenRecorder {
  readonly frames: RecordedFrame[] = [];
  #fingerPosition = { x: 0, y: 0 };

  private constructor(
    private readonly page: Page,
    private readonly devtools: CDPSession,
    private readonly recordedElement: Locator,
  ) {}

  static async start(
    page: Page,
    devtools: CDPSession,
    recordedElement: Locator,
  ): Promise<ScreenRecorder> {
    // From now on, animations only advance when `#advanceAnimations` is called.
    await devtools.send("Animation.enable");
    await devtools.send("Animation.setPlaybackRate", { playbackRate: 0 });
    const recorder = new ScreenRecorder(page, devtools, recordedElement);
    const { width, height } = await recorder.#getBounds();
    recorder.#fingerPosition = { x: width * 0.62, y: height + 30 };
    await recordedElement.evaluate((element, style) => {
      const finger = document.createElement("div");
      finger.id = "finger";
      finger.style.cssText = style;
      element.append(finger);
    }, FINGER_STYLE);
    await recorder.#moveFinger(recorder.#fingerPosition, 1);
    return recorder;
  }

  async recordStillFrame(duration: number): Promise<void> {
    await this.#captureFrame(duration);
  }

  /** Runs all animations for `duration` milliseconds and captures every frame. */
  async recordAnimations(duration: number): Promise<void> {
    for (let time = 0; time < duration; time += FRAME_INTERVAL_MS) {
      await this.#advanceAnimations();
      await this.#captureFrame(FRAME_INTERVAL_MS);
    }
  }

  async tap(target: Locator): Promise<void> {
    const [bounds, targetBox] = [await this.#getBounds(), await target.boundingBox()];
    if (!targetBox) throw new Error(`The element to tap isn't visible: ${target}`);
    const from = this.#fingerPosition;
    const to = {
      x: targetBox.x + targetBox.width / 2 - bounds.x,
      y: targetBox.y + targetBox.height / 2 - bounds.y,
    };
    const steps = 16;
    for (let step = 1; step <= steps; step++) {
      const progress = 1 - (1 - step / steps) ** 3;
      const position = {
        x: from.x + (to.x - from.x) * progress,
        y: from.y + (to.y - from.y) * progress,
      };
      await this.#moveFinger(position, 1);
      await this.#captureFrame(FRAME_INTERVAL_MS);
    }
    this.#fingerPosition = to;
    await this.#captureFrame(200);
    for (const size of [0.85, 0.75]) {
      await this.#moveFinger(to, size);
      await this.#captureFrame(FRAME_INTERVAL_MS);
    }
    await target.click({ force: true });
    for (const size of [0.85, 1]) {
      await this.#moveFinger(to, size);
      await this.#advanceAnimations();
      await this.#captureFrame(FRAME_INTERVAL_MS);
    }
  }

  /** Moves the finger out of the recorded area. */
  async moveFingerOut(): Promise<void> {
    const { height } = await this.#getBounds();
    const from = this.#fingerPosition;
    for (let step = 1; step <= 8; step++) {
      const progress = (step / 8) ** 2;
      await this.#moveFinger({ x: from.x, y: from.y + (height + 30 - from.y) * progress }, 1);
      await this.#advanceAnimations();
      await this.#captureFrame(FRAME_INTERVAL_MS);
    }
  }

  async #getBounds() {
    const box = await this.recordedElement.boundingBox();
    if (!box) throw new Error("The element to record isn't visible.");
    return box;
  }

  #moveFinger(position: { x: number; y: number }, size: number): Promise<void> {
    return this.page.evaluate(
      ([{ x, y }, size]) => {
        const finger = document.getElementById("finger");
        if (finger) finger.style.transform = `translate(${x}px, ${y}px) scale(${size})`;
      },
      [position, size] as const,
    );
  }

  #advanceAnimations(): Promise<void> {
    return this.page.evaluate((step) => {
      for (const animation of document.getAnimations()) {
        const time = Number(animation.currentTime ?? 0) + step;
        const end = Number(animation.effect?.getComputedTiming().endTime ?? 0);
        animation.pause();
        if (time < end) animation.currentTime = time;
        else animation.finish();
      }
    }, FRAME_INTERVAL_MS);
  }

  async #captureFrame(duration: number): Promise<void> {
    const clip = { ...(await this.#getBounds()), scale: 1 };
    const options = { format: "png", optimizeForSpeed: true, clip } as const;
    const { data } = await this.devtools.send("Page.captureScreenshot", options);
    const picture = Buffer.from(data, "base64");
    const last = this.frames.at(-1);
    if (last?.picture.equals(picture)) last.duration += duration;
    else this.frames.push({ picture, duration });
  }
}
