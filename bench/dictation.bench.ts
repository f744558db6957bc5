import { getStableCenter, startPhone } from "../e2e/PhoneInBrowser";
import { playSpeech, SILENT_MICROPHONE } from "../e2e/playSpeech";
import type { LogEntry } from "../phone/contract";
import { goal, rounds, summary } from "./report";

const DICTATIONS = rounds(20);
const STORED = '"status":"success"';

/** What the apps add to the time that the server takes for a dictation. */
export default async function dictation(): Promise<void> {
  const phone = await startPhone(SILENT_MICROPHONE);
  // An answer without listening takes the server no time: all that is measured is the apps' own.
  const text = "Please start without me.";
  phone.server.control.addRule({ path: "/ws/rt_voice_flow", at: "result", text, times: 0 });
  await phone.write();
  await phone.page.evaluate(() => {
    const times = { tap: 0, text: 0 };
    Object.assign(window, { times });
    const frame = document.querySelector<HTMLIFrameElement>("iframe[title=Keyboard]");
    const tap = () => {
      times.tap = Date.now();
    };
    frame?.contentWindow?.addEventListener("pointerup", tap, true);
    document.querySelector(".notes textarea")?.addEventListener("input", () => {
      times.text = Date.now();
    });
  });

  const stored: number[] = [];
  const written: number[] = [];
  for (let count = 0; count < DICTATIONS; count++) {
    await phone.write();
    // Not as the second half of a double tap: the text comes that quickly.
    await phone.tap(
      await getStableCenter(phone.keyboard.getByLabel("Tap to speak", { exact: true })),
    );
    await playSpeech(phone, text);
    await phone.tap(await phone.key("Tap again to finish"));
    while ((await phone.text()) !== text) await phone.page.waitForTimeout(50);
    const read = () =>
      phone.page.evaluate(() => {
        const { times } = window as unknown as { times: { tap: number; text: number } };
        return { times, log: window.phone.log(times.tap) };
      });
    let { times, log } = await read();
    // The text may stand there a moment before it is stored.
    while (Number.isNaN(timeOf(log, STORED))) ({ times, log } = await read());
    written.push(times.text - times.tap);
    stored.push(timeOf(log, STORED) - timeOf(log, '"status":"active"'));
  }
  const figure = (times: number[]) => {
    const { median, p95 } = summary(times);
    return `${median} ms, 95th ${p95}`;
  };
  goal("from the recorder's end to the stored text", figure(stored), "50 ms");
  goal("from the second tap to the text in the notes", figure(written), "100 ms");
  await phone.close();
}

/** When the keyboard stored such a state: "active" is the recorder's after its end. */
function timeOf(log: LogEntry[], state: string): number {
  const entry = log.find(
    ({ name, detail }) => name === "StorageModule.set" && JSON.stringify(detail).includes(state),
  );
  return entry?.time ?? Number.NaN;
}
