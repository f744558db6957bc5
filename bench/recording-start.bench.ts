import { getCenter, launchPhone } from "../e2e/PhoneInBrowser";
import { COMPUTER_MICROPHONE_OFF } from "../e2e/playSpeech";
import { getRepetitionCount, printResult, summarizeTimes } from "./report";

const DICTATION_COUNT = getRepetitionCount(20);
/** How long the simulated device takes to open its microphone. */
const MICROPHONE_DELAY_MS = 100;
/**
 * Duration of each recording. Must exceed half a second, because the apps discard shorter
 * recordings. The recordings are silent, because generating speech would slow down the simulator.
 */
const SPEECH_DURATION_MS = 1000;

/** Measures the time from the tap on the voice button to the first recorded audio. */
export default async function benchmarkRecordingStart(): Promise<void> {
  const phone = await launchPhone({ ...COMPUTER_MICROPHONE_OFF, openDelay: MICROPHONE_DELAY_MS });
  phone.server.control.addRule({ path: "/ws/rt_voice_flow", at: "result", text: "Hi.", times: 0 });
  await phone.openNote();
  /** Returns the time of the last touch-up event that the simulator sent to the keyboard. */
  const getLastTapTime = async () => {
    const log = await phone.page.evaluate(() => window.phone.log());
    return log.findLast(({ name }) => name === "onNativeTouchEnd")?.time ?? Number.NaN;
  };

  const button = await phone.getKeyCenter("Tap to speak");
  const times = { first: [] as number[], again: [] as number[] };
  for (let count = 0; count < DICTATION_COUNT; count++) {
    for (const kind of ["first", "again"] as const) {
      await phone.openNote();
      await phone.page.waitForTimeout(500);
      await phone.tap(button);
      if (kind === "again") {
        await phone.page.waitForTimeout(SPEECH_DURATION_MS);
        await phone.tap(await getCenter(phone.keyboard.getByTestId("cancel-recording")));
        await phone.tap(button);
      }
      await phone.page.waitForTimeout(SPEECH_DURATION_MS);
      const start = await getLastTapTime();
      await phone.tap(await phone.getKeyCenter("Tap again to finish"));
      while ((await phone.getNoteText()) === "") await phone.page.waitForTimeout(50);
      times[kind].push(getFirstSoundTime(phone.server.control.getLog()) - start);
    }
  }
  const formatTimes = (all: number[]) => {
    const { median, p95 } = summarizeTimes(all);
    return `${median} ms, p95 ${p95} ms`;
  };
  printResult(
    "from tap to first recorded audio",
    formatTimes(times.first),
    `${MICROPHONE_DELAY_MS + 30} ms`,
  );
  printResult(
    "the same after a cancelled dictation",
    formatTimes(times.again),
    `${MICROPHONE_DELAY_MS + 30} ms`,
  );
  await phone.close();
}

/**
 * Returns the time at which the audio of the last dictation begins, as reported by the app to the
 * server.
 */
function getFirstSoundTime(log: { message?: unknown }[]): number {
  const ends = log.flatMap(({ message }) => {
    const end = (message ?? {}) as Record<string, unknown>;
    return end.type === "end_audio" ? [end] : [];
  });
  // A missing delay means that the microphone was already open, so use 0.
  const [start, openingDelay, firstSampleDelay] = [
    "start_recording_time",
    "record_pressed_to_audio_stream_connected_latency_ms",
    "record_pressed_to_first_audio_sample_latency_ms",
  ].map((field) => Number(ends.at(-1)?.[field] ?? 0));
  return Number(start) - Number(openingDelay) + Number(firstSampleDelay);
}
