import { startPhone } from "../e2e/PhoneInBrowser";
import { compare } from "./report";

const ROUNDS = 5;
const KEYS = 60;

/** From the finger on the glass to the letter in a text field. */
export default async function touchToText(): Promise<void> {
  const phone = await startPhone();
  await phone.write();
  const key = await phone.key("t");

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
    let touched = 0;
    const touch = () => {
      touched = performance.now();
    };
    pad.addEventListener("pointerdown", () => {
      touch();
      plain.setRangeText("t", plain.value.length, plain.value.length, "end");
      plain.dispatchEvent(new Event("input"));
    });
    plain.addEventListener("input", () => times.floor.push(performance.now() - touched));

    const frame = document.querySelector<HTMLIFrameElement>("iframe[title=Keyboard]");
    frame?.contentWindow?.addEventListener("pointerdown", touch, true);
    document
      .querySelector(".notes textarea")
      ?.addEventListener("input", () => times.keyboard.push(performance.now() - touched));
  });
  for (let round = 0; round < ROUNDS; round++) {
    for (let count = 0; count < KEYS; count++) await phone.tap({ x: 40, y: 40 });
    for (let count = 0; count < KEYS; count++) await phone.tap(key);
  }
  const times = await phone.page.evaluate(
    () => (window as unknown as { times: { floor: number[]; keyboard: number[] } }).times,
  );
  compare(["a plain field", times.floor], ["the letter key", times.keyboard]);
  await phone.close();
}
