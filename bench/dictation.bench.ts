import { getStableCenter, launchPhone } from "../e2e/PhoneInBrowser";
import { COMPUTER_MICROPHONE_OFF, playSpeech } from "../e2e/playSpeech";
import type { LogEntry } from "../phone/contract";
import { getRepetitionCount, printResult, summarizeTimes } from "./report";

const DICTATION_COUNT = getRepetitionCount(20);
const SUCCESS_STATUS_JSON = '"status":"success"';

/** Measures how much time the apps add to a dictation, on top of the server's processing time. */
export default async function benchmarkDictation(): Promise<void> {
  const phone = await launchPhone(COMPUTER_MICROPHONE_OFF);
  // The server returns this text at once instead of recognising speech, so that only the apps' own
  // time is measured.
  const text = "Please start without me.";
  phone.server.control.addRule({ path: "/ws/rt_voice_flow", at: "result", text, times: 0 });
  await phone.openNote();
  await phone.page.evaluate(() => {
    const times = { tap: 0, text: 0 };
    Object.assign(window, { times });
    const frame = document.querySelector<HTMLIFrameElement>("iframe[title=Keyboard]");
    const recordTapTime = () => {
      times.tap = Date.now();
    };
    frame?.contentWindow?.addEventListener("pointerup", recordTapTime, true);
    document.querySelector(".notes textarea")?.addEventListener("input", () => {
      times.text = Date.now();
    });
  });

  const storageDelays: number[] = [];
  const textDelays: number[] = [];
  for (let count = 0; count < DICTATION_COUNT; count++) {
    await phone.openNote();
    // `getStableCenter` waits until this tap no longer counts as the second tap of a double tap.
    await phone.tap(
      await getStableCenter(phone.keyboard.getByLabel("Tap to speak", { exact: true })),
    );
    await playSpeech(phone, text);
    await phone.tap(await phone.getKeyCenter("Tap again to finish"));
    while ((await phone.getNoteText()) !== text) await phone.page.waitForTimeout(50);
    const readTimesAndLog = () =>
      phone.page.evaluate(() => {
        const { times } = window as unknown as { times: { tap: number; text: number } };
        return { times, log: window.phone.log(times.tap) };
      });
    let { times, log } = await readTimesAndLog();
    // The keyboard may store the result slightly after the text appears, so poll the log for it.
    while (Number.isNaN(findStorageTime(log, SUCCESS_STATUS_JSON)))
      ({ times, log } = await readTimesAndLog());
    textDelays.push(times.text - times.tap);
    storageDelays.push(
      findStorageTime(log, SUCCESS_STATUS_JSON) - findStorageTime(log, '"status":"active"'),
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
 * Returns the time at which the keyboard first stored a value that contains `state`. It stores the
 * status "active" when the recording ends.
 */
function findStorageTime(log: LogEntry[], state: string): number {
  const entry = log.find(
    ({ name, detail }) => name === "StorageModule.set" && JSON.stringify(detail).includes(state),
  );
  return entry?.time ?? Number.NaN;
}
