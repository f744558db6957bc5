/**
 * A child process that records speech until the test kills it. It first sends the paths of the
 * audio files, and then the length of the recording after each second.
 */
import { DataFolder } from "../process/DataFolder";
import { LocalBackend } from "../process/LocalBackend";
import { synthesizeSpeech } from "./speech";

const backendModules = new LocalBackend(new DataFolder(process.argv[2] as string)).connect(
  "main",
  () => {},
);
const samples = synthesizeSpeech(
  "We missed the train to the airport, so please start dinner without us.",
);

const format = { isOpus: true, bitRate: 16_000, clipDurationSeconds: 3 };
process.send?.(await backendModules.call("AudioFilesModule", "createRecording", [format]));
const samplesPerSecond = 16_000;
for (let writtenCount = 0; ; writtenCount += samplesPerSecond) {
  const start = writtenCount % (samples.length - samplesPerSecond);
  const bytes = new Uint8Array(samples.slice(start, start + samplesPerSecond).buffer);
  await backendModules.call("AudioFilesModule", "writeSamples", [bytes]);
  process.send?.(writtenCount / samplesPerSecond + 1);
}
