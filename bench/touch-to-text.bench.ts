import { setTimeout } from "node:timers/promises";
import { startPhone } from "../e2e/PhoneInBrowser";
import type { FrameConnection } from "../phone/react-native/bridge";
import { compare, rounds } from "./report";

const ROUNDS = rounds(5);
const KEYS = 40;
/** A finger rests longer on a key than the picture of the pressed key takes. */
const HOLD = 30;

interface Bench {
  /** Writes a letter from the keyboard's frame, with no keyboard in between. */
  write(): void;
  road: "floor" | "keyboard";
  times: Record<"floor" | "keyboard", number[]>;
}
type BenchWindow = Window & typeof globalThis & { bench: Bench };

/** From the finger's release to the letter in the notes. */
export default async function touchToText(): Promise<void> {
  const phone = await startPhone();
  await phone.page.addInitScript(answerRawTouches);
  await phone.page.reload();
  await phone.page.evaluate(() => window.phone.ready);
  // Without an engine.
  await phone.showKeyboard("de-DE:qwertz");
  const key = await phone.key("T");
  const logo = await phone.key("Talvoran");
  const beside = { x: logo.x + 100, y: logo.y };

  await phone.page.evaluate(() => {
    const { bench } = window as unknown as BenchWindow;
    let released = 0;
    const frame = document.querySelector<HTMLIFrameElement>("iframe[title=Keyboard]");
    const release = () => {
      released = performance.now();
    };
    frame?.contentWindow?.addEventListener("pointerup", release, true);
    const note = () => bench.times[bench.road].push(performance.now() - released);
    document.querySelector(".notes textarea")?.addEventListener("input", note);
  });
  for (let round = 0; round < ROUNDS; round++) {
    for (const [road, point] of [["floor", beside] as const, ["keyboard", key] as const]) {
      await phone.page.evaluate((road) => {
        (window as unknown as BenchWindow).bench.road = road;
      }, road);
      for (let count = 0; count < KEYS; count++) {
        await phone.press(point);
        await setTimeout(HOLD);
        await phone.lift();
      }
    }
  }
  const { floor, keyboard } = await phone.page.evaluate(
    () => (window as unknown as BenchWindow).bench.times,
  );
  compare(["inserted straight from the raw touch", floor], ["the letter key", keyboard]);
  await phone.close();
}

/** The floor: no keyboard between the raw touch, as its frame hears of it, and the call that writes. */
function answerRawTouches(): void {
  if (window !== window.top) {
    const { bench } = window.top as BenchWindow;
    const { set } = Object.getOwnPropertyDescriptor(MessagePort.prototype, "onmessage") ?? {};
    Object.defineProperty(MessagePort.prototype, "onmessage", {
      set(this: MessagePort, listener) {
        this.addEventListener("message", ({ data }) => {
          if (data.event === "onNativeTouchEnd" && bench?.road === "floor") bench.write();
        });
        set?.call(this, listener);
      },
    });
    return;
  }
  const bench: Bench = { write() {}, road: "keyboard", times: { floor: [], keyboard: [] } };
  let connect: (app: string) => FrameConnection;
  Object.defineProperties(window, {
    bench: { value: bench },
    connectFrame: {
      get: () => (app: string) => {
        const connection = connect(app);
        if (app === "keyboard") {
          bench.write = () => connection.call(-1, "KeyboardServiceModule", "insertText", ["t"]);
        }
        return connection;
      },
      set(next) {
        connect = next;
      },
    },
  });
}
