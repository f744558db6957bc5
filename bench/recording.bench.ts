import { readdirSync, readFileSync, statSync } from "node:fs";
import { join } from "node:path";
import { startPhone } from "../e2e/PhoneInBrowser";
import { callRecorder } from "../e2e/recorder";
import { RECORDER_OPTIONS } from "../phone/testing/recorderOptions";
import { summary } from "./report";

const SECONDS = 15.5;
const SPEECH = "phone/page/sentences/dinner.ogg";

/** What a recording costs over an open microphone, and how soon its clips can be sent. */
export default async function recording(): Promise<void> {
  const phone = await startPhone();
  // Too narrow for the drawer: drawing its level bars is no part of a recording.
  await phone.page.setViewportSize({ width: 600, height: 1010 });
  const devtools = await phone.page.context().browser()?.newBrowserCDPSession();
  if (!devtools) throw new Error("The browser does not tell what it uses.");
  const used = async () => {
    const { processInfo } = await devtools.send("SystemInfo.getProcessInfo");
    // The phone's process runs in this one.
    const { user, system } = process.cpuUsage();
    return {
      process: (user + system) / 1e6,
      browser: processInfo.reduce((sum, { cpuTime }) => sum + cpuTime, 0),
    };
  };
  /** In percent of one core. */
  const load = async () => {
    const before = await used();
    await phone.page.waitForTimeout(SECONDS * 1000);
    const after = await used();
    const share = (part: "process" | "browser") => ((after[part] - before[part]) / SECONDS) * 100;
    return { process: share("process"), browser: share("browser") };
  };

  // Played speech: the browser's own work for its microphone is not the phone's.
  const speech = `data:audio/ogg;base64,${readFileSync(SPEECH).toString("base64")}`;
  void phone.page
    .evaluate(async (speech) => {
      await Promise.all(Array.from({ length: 20 }, () => window.phone.microphone.play(speech)));
    }, speech)
    .catch(() => {});
  await phone.page.waitForTimeout(2000);
  await callRecorder(phone, "startService", RECORDER_OPTIONS);
  const open = await load();
  const started = await callRecorder(phone, "startRecording", RECORDER_OPTIONS);
  const recording = await load();
  const stop = performance.now();
  const stopped = await callRecorder(phone, "stopRecording");
  const stopTime = performance.now() - stop;
  if (!started.data || !stopped.data) throw new Error(started.message || stopped.message);
  for (const part of ["process", "browser"] as const) {
    const [more, least] = [recording[part] - open[part], open[part]].map((each) => each.toFixed(1));
    console.log(`  ${part}: ${more} % of one core, above ${least} % with an open microphone`);
  }

  const { firstAudioFrameReceivedTime = 0, firstAudioFrameDurationMs = 0 } = stopped.data;
  const begin = firstAudioFrameReceivedTime - firstAudioFrameDurationMs;
  const clips = started.data.oggClipsPath;
  const delays = readdirSync(clips)
    .map((name) => statSync(join(clips, name)).ctimeMs)
    .sort((one, other) => one - other)
    .slice(0, -1)
    .map((time, index) => time - begin - (index + 1) * RECORDER_OPTIONS.chunkDuration * 1000);
  const { median, p95 } = summary(delays);
  console.log(`  a clip after its last sound: ${median.toFixed(0)} ms, 95th ${p95.toFixed(0)} ms`);
  console.log(`  every file after the stop: ${stopTime.toFixed(0)} ms`);
  await phone.close();
}
