import { setTimeout } from "node:timers/promises";
import { launchPhone } from "../e2e/PhoneInBrowser";
import type { FrameConnection } from "../phone/react-native/bridge";
import { getRepetitionCount, printComparison } from "./report";

const ROUNDS = getRepetitionCount(5);
const KEY_COUNT = 40;
/**
 * How long each key is held down: long enough for the keyboard to render the pressed key, as with a
 * real finger.
 */
const KEY_PRESS_MS = 30;

interface BenchState {
  /** Inserts a letter from the keyboard's iframe without running the keyboard's own code. */
  insertLetter(): void;
  scenario: "baseline" | "keyboard";
  times: Record<"baseline" | "keyboard", number[]>;
}
type BenchWindow = Window & typeof globalThis & { bench: BenchState };

/** Measures how long a typed letter takes to appear in the Notes app after touch-up. */
export default async function benchmarkTouchToText(): Promise<void> {
  const phone = await launchPhone();
  await phone.page.addInitScript(insertLetterOnRawTouch);
  await phone.page.reload();
  await phone.page.evaluate(() => window.phone.ready);
  // Use the German keyboard, because it needs no composition engine.
  await phone.openInputMethods("de-DE:qwertz");
  const key = await phone.getKeyCenter("T");
  const logo = await phone.getKeyCenter("Talvoran");
  const emptyArea = { x: logo.x + 100, y: logo.y };

  await phone.page.evaluate(() => {
    const { bench } = window as unknown as BenchWindow;
    let releaseTime = 0;
    const frame = document.querySelector<HTMLIFrameElement>("iframe[title=Keyboard]");
    const recordReleaseTime = () => {
      releaseTime = performance.now();
    };
    frame?.contentWindow?.addEventListener("pointerup", recordReleaseTime, true);
    const recordLatency = () => bench.times[bench.scenario].push(performance.now() - releaseTime);
    document.querySelector(".notes textarea")?.addEventListener("input", recordLatency);
  });
  for (let round = 0; round < ROUNDS; round++) {
    for (const [scenario, point] of [
      ["baseline", emptyArea] as const,
      ["keyboard", key] as const,
    ]) {
      await phone.page.evaluate((scenario) => {
        (window as unknown as BenchWindow).bench.scenario = scenario;
      }, scenario);
      for (let count = 0; count < KEY_COUNT; count++) {
        await phone.touchDown(point);
        await setTimeout(KEY_PRESS_MS);
        await phone.touchUp();
      }
    }
  }
  const { baseline, keyboard } = await phone.page.evaluate(
    () => (window as unknown as BenchWindow).bench.times,
  );
  printComparison(
    ["inserting a letter without the keyboard", baseline],
    ["pressing a key of the keyboard", keyboard],
  );
  await phone.close();
}

/**
 * Sets up the baseline: inserts a letter as soon as the keyboard's iframe receives the touch-up
 * event, without running the keyboard's own code.
 */
function insertLetterOnRawTouch(): void {
  if (window !== window.top) {
    const { bench } = window.top as BenchWindow;
    const { set } = Object.getOwnPropertyDescriptor(MessagePort.prototype, "onmessage") ?? {};
    Object.defineProperty(MessagePort.prototype, "onmessage", {
      set(this: MessagePort, listener) {
        this.addEventListener("message", ({ data }) => {
          if (data.event === "onNativeTouchEnd" && bench?.scenario === "baseline")
            bench.insertLetter();
        });
        set?.call(this, listener);
      },
    });
    return;
  }
  const bench: BenchState = {
    insertLetter() {},
    scenario: "keyboard",
    times: { baseline: [], keyboard: [] },
  };
  let connect: (app: string) => FrameConnection;
  Object.defineProperties(window, {
    bench: { value: bench },
    connectFrame: {
      get: () => (app: string) => {
        const connection = connect(app);
        if (app === "keyboard") {
          bench.insertLetter = () =>
            connection.call(-1, "KeyboardServiceModule", "insertText", ["t"]);
        }
        return connection;
      },
      set(next) {
        connect = next;
      },
    },
  });
}
