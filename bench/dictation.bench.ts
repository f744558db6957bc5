import { getStableCenter, launchPhone } from "../e2e/PhoneInBrowser";
import { playSpeech, SILENT_MICROPHONE } from "../e2e/playSpeech";
import type { LogEntry } from "../phone/contract";
import { getRoundCount, printResult, summarizeTimes } from "./report";

const DICTATION_COUNT = getRoundCount(20);
const STORED_STATE = '"status":"success"';

/** Measures the time that the apps add to the server's processing time of a dictation. */
export default async function benchmarkDictation(): Promise<void> {
  const phone = await launchPhone(SILENT_MICROPHONE);
  // The server returns this text without recognising speech, so that only the apps' own time is
  // measured.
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
    // Waits if necessary: the text appears so quickly that this tap could be the second one of a
    // double tap.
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
    // The text may be visible for a moment before the keyboard stores the result.
    while (Number.isNaN(findStorageTime(log, STORED_STATE))) ({ times, log } = await readTimes());
    textDelays.push(times.text - times.tap);
    storageDelays.push(
      findStorageTime(log, STORED_STATE) - findStorageTime(log, '"status":"active"'),
    );
  }
  const formatTimes = (times: number[]) => {
    const { median, p95 } = summarizeTimes(times);
    return `${median} ms, p95 ${p95} ms`;
  };
  printResult("from end of recording to stored text", formatTimes(storageDelays), "50 ms");
  printResult("from second tap to text in Notes", formatTimes(textDelays), "100 ms");
  await phone.close();
}

/**
 * Returns the time at which the keyboard first stored this state. It stores the status "active"
 * when the recording has ended.
 */
function findStorageTime(log: LogEntry[], state: string): number {
  const entry = log.find(
    ({ name, detail }) => name === "StorageModule.set" && JSON.stringify(detail).includes(state),
  );
  return entry?.time ?? Number.NaN;
}
