import { readdirSync, readFileSync, statSync } from "node:fs";
import { join } from "node:path";
import { invokeAudioRecorder } from "../e2e/invokeAudioRecorder";
import { launchPhone } from "../e2e/PhoneInBrowser";
import { RECORDER_OPTIONS } from "../phone/testing/recorderOptions";
import { summarizeTimes } from "./report";

const MEASUREMENT_SECONDS = 15.5;
const SPEECH_FILE = "phone/page/sentences/dinner.ogg";

/**
 * Measures how much CPU time a recording needs on top of the open microphone, and how soon each
 * clip is ready to be sent.
 */
export default async function benchmarkRecording(): Promise<void> {
  const phone = await launchPhone();
  // Make the window so narrow that the simulator's settings panel closes. Its audio level meter
  // would add to the CPU load.
  await phone.page.setViewportSize({ width: 600, height: 1010 });
  const devtools = await phone.page.context().browser()?.newBrowserCDPSession();
  if (!devtools) throw new Error("The browser doesn't report its CPU time.");
  const readCpuTimes = async () => {
    const { processInfo } = await devtools.send("SystemInfo.getProcessInfo");
    // Includes the simulator's Node code, which runs in the same process as this benchmark.
    const { user, system } = process.cpuUsage();
    return {
      process: (user + system) / 1e6,
      browser: processInfo.reduce((sum, { cpuTime }) => sum + cpuTime, 0),
    };
  };
  /** Returns the CPU load in percent of one core. */
  const measureCpuLoad = async () => {
    const before = await readCpuTimes();
    await phone.page.waitForTimeout(MEASUREMENT_SECONDS * 1000);
    const after = await readCpuTimes();
    const getCpuLoadPercent = (part: "process" | "browser") =>
      ((after[part] - before[part]) / MEASUREMENT_SECONDS) * 100;
    return { process: getCpuLoadPercent("process"), browser: getCpuLoadPercent("browser") };
  };

  // Play speech from a file, because a real microphone would add to the browser's CPU load.
  const speech = `data:audio/ogg;base64,${readFileSync(SPEECH_FILE).toString("base64")}`;
  void phone.page
    .evaluate(async (speech) => {
      await Promise.all(Array.from({ length: 20 }, () => window.phone.microphone.play(speech)));
    }, speech)
    .catch(() => {});
  await phone.page.waitForTimeout(2000);
  await invokeAudioRecorder(phone, "startService", RECORDER_OPTIONS);
  const idleLoad = await measureCpuLoad();
  const started = await invokeAudioRecorder(phone, "startRecording", RECORDER_OPTIONS);
  const recordingLoad = await measureCpuLoad();
  const stopStart = performance.now();
  const stopped = await invokeAudioRecorder(phone, "stopRecording");
  const stopTime = performance.now() - stopStart;
  if (!started.data || !stopped.data) throw new Error(started.message || stopped.message);
  for (const part of ["process", "browser"] as const) {
    const [additionalLoad, baseLoad] = [recordingLoad[part] - idleLoad[part], idleLoad[part]].map(
      (load) => load.toFixed(1),
    );
    console.log(
      `  CPU load of a recording (${part}): ${additionalLoad} % of one core, in addition to ${baseLoad} % for the open microphone`,
    );
  }

  const { firstAudioFrameReceivedTime = 0, firstAudioFrameDurationMs = 0 } = stopped.data;
  const recordingStart = firstAudioFrameReceivedTime - firstAudioFrameDurationMs;
  const clipFolder = started.data.oggClipsPath;
  const delays = readdirSync(clipFolder)
    .map((name) => statSync(join(clipFolder, name)).ctimeMs)
    .sort((a, b) => a - b)
    .slice(0, -1)
    .map(
      (time, index) => time - recordingStart - (index + 1) * RECORDER_OPTIONS.chunkDuration * 1000,
    );
  const { median, p95 } = summarizeTimes(delays);
  console.log(
    `  from the end of a clip to its file: ${median.toFixed(0)} ms, p95 ${p95.toFixed(0)} ms`,
  );
  console.log(`  from the end of the recording to its last file: ${stopTime.toFixed(0)} ms`);
  await phone.close();
}
