import { setTimeout } from "node:timers/promises";
import { startPhone } from "../e2e/PhoneInBrowser";
import { compare } from "./report";

const ROUNDS = 5;
const KEYS = 40;
/** A finger rests longer on a key than the picture of the pressed key takes. */
const HOLD = 30;

/** From the finger's release to the letter in a text field. */
export default async function touchToText(): Promise<void> {
  const phone = await startPhone();
  await phone.write();
  await phone.showPage(1);
  const key = await phone.key("T");

  // The floor: the same touch writes into a plain field without any keyboard between.
  await phone.page.evaluate(() => {
    const plain = document.createElement("textarea");
    const pad = document.createElement("div");
    pad.style.cssText = "position:fixed;left:0;top:0;width:80px;height:80px";
    plain.style.cssText = "position:fixed;left:0;top:100px;width:80px";
    document.body.append(pad, plain);
    const times = { floor: [] as number[], keyboard: [] as number[] };
    Object.assign(window, { times });
    // The notes keep the focus, and so the keyboard.
    pad.addEventListener("mousedown", (event) => event.preventDefault());
    let released = 0;
    const release = () => {
      released = performance.now();
    };
    pad.addEventListener("pointerup", () => {
      release();
      plain.setRangeText("t", plain.value.length, plain.value.length, "end");
      plain.dispatchEvent(new Event("input"));
    });
    plain.addEventListener("input", () => times.floor.push(performance.now() - released));

    const frame = document.querySelector<HTMLIFrameElement>("iframe[title=Keyboard]");
    frame?.contentWindow?.addEventListener("pointerup", release, true);
    document
      .querySelector(".notes textarea")
      ?.addEventListener("input", () => times.keyboard.push(performance.now() - released));
  });
  for (let round = 0; round < ROUNDS; round++) {
    for (const point of [{ x: 40, y: 40 }, key]) {
      for (let count = 0; count < KEYS; count++) {
        await phone.press(point);
        await setTimeout(HOLD);
        await phone.lift();
      }
    }
  }
  const times = await phone.page.evaluate(
    () => (window as unknown as { times: { floor: number[]; keyboard: number[] } }).times,
  );
  compare(["a plain field", times.floor], ["the letter key", times.keyboard]);
  await phone.close();
}
