import { getStableCenter, launchPhone } from "../e2e/PhoneInBrowser";
import { playSpeech, SILENT_MICROPHONE } from "../e2e/playSpeech";
import type { LogEntry } from "../phone/contract";
import { getRoundCount, printResult, summarizeTimes } from "./report";

const DICTATION_COUNT = getRoundCount(20);
const STORED_STATE = '"status":"success"';

/** What the apps add to the time that the server takes for a dictation. */
export default async function benchmarkDictation(): Promise<void> {
  const phone = await launchPhone(SILENT_MICROPHONE);
  // An answer without listening takes the server no time: all that is measured is the apps' own.
  const text = "Please start without me.";
  phone.server.control.addRule({ path: "/ws/rt_voice_flow", at: "result", text, times: 0 });
  await phone.openNote();
  await phone.page.evaluate(() => {
    const times = { tap: 0, text: 0 };
    Object.assign(window, { times });
    const frame = document.querySelector<HTMLIFrameElement>("iframe[title=Keyboard]");
    const recordTap = () => {
      times.tap = Date.now();
    };
    frame?.contentWindow?.addEventListener("pointerup", recordTap, true);
    document.querySelector(".notes textarea")?.addEventListener("input", () => {
      times.text = Date.now();
    });
  });

  const storageDelays: number[] = [];
  const textDelays: number[] = [];
  for (let count = 0; count < DICTATION_COUNT; count++) {
    await phone.openNote();
    // Not as the second half of a double tap: the text comes that quickly.
    await phone.tap(
      await getStableCenter(phone.keyboard.getByLabel("Tap to speak", { exact: true })),
    );
    await playSpeech(phone, text);
    await phone.tap(await phone.getKeyCenter("Tap again to finish"));
    while ((await phone.getNoteText()) !== text) await phone.page.waitForTimeout(50);
    const readTimes = () =>
      phone.page.evaluate(() => {
        const { times } = window as unknown as { times: { tap: number; text: number } };
        return { times, log: window.phone.log(times.tap) };
      });
    let { times, log } = await readTimes();
    // The text may stand there a moment before it is stored.
    while (Number.isNaN(findStorageTime(log, STORED_STATE))) ({ times, log } = await readTimes());
    textDelays.push(times.text - times.tap);
    storageDelays.push(
      findStorageTime(log, STORED_STATE) - findStorageTime(log, '"status":"active"'),
    );
  }
  const formatTimes = (times: number[]) => {
    const { median, p95 } = summarizeTimes(times);
    return `${median} ms, 95th ${p95}`;
  };
  printResult("from the recorder's end to the stored text", formatTimes(storageDelays), "50 ms");
  printResult("from the second tap to the text in the notes", formatTimes(textDelays), "100 ms");
  await phone.close();
}

/** When the keyboard stored such a state: "active" is the recorder's after its end. */
function findStorageTime(log: LogEntry[], state: string): number {
  const entry = log.find(
    ({ name, detail }) => name === "StorageModule.set" && JSON.stringify(detail).includes(state),
  );
  return entry?.time ?? Number.NaN;
}
