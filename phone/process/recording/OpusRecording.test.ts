import { execFileSync } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it, onTestFinished } from "vitest";
import { decodeOpus, synthesizeSpeech } from "../../testing/speech";
import { DiskQuota } from "../DiskQuota";
import { OpusEncoder } from "./OpusEncoder";
import { OpusRecording } from "./OpusRecording";
import { listClips, RecordingFolder } from "./RecordingFolder";

function recordOpus(samples: Int16Array) {
  const audioFolder = mkdtempSync(join(tmpdir(), "recording-"));
  onTestFinished(() => rmSync(audioFolder, { recursive: true }));
  const folder = new RecordingFolder(audioFolder, "ogg", new DiskQuota(audioFolder));
  const recording = new OpusRecording(folder, new OpusEncoder(16_000), 3);
  // Like a microphone, deliver blocks that don't match the packet size.
  for (let offset = 0; offset < samples.length; offset += 250)
    recording.write(samples.subarray(offset, offset + 250));
  recording.finish();
  const clips = listClips(folder.paths.oggClipsPath);
  clips.sort((a, b) => a.fileIndex - b.fileIndex);
  return { recordingPath: folder.paths.oggFilePath, clips };
}

it.each([
  ["no samples", 0, []],
  ["one sample", 1, [1]],
  ["exactly one clip", 48_000, [48_000]],
  ["one clip and one sample", 48_001, [48_000, 1]],
  ["two and a half clips", 120_000, [48_000, 48_000, 24_000]],
])(
  "the complete file and the clips contain every sample of a recording of %s",
  (_, length, clipLengths) => {
    const { recordingPath, clips } = recordOpus(new Int16Array(length));
    expect(decodeOpus(recordingPath)).toHaveLength(length);
    expect(clips.map(({ filePath }) => decodeOpus(filePath).length)).toEqual(clipLengths);
    for (const file of [recordingPath, ...clips.map(({ filePath }) => filePath)]) {
      expect(execFileSync("opusinfo", [file]).toString()).not.toMatch(/warning|error/i);
    }
  },
);

it("the joined clips contain the same audio as the complete recording", () => {
  const speechSamples = synthesizeSpeech(
    "We missed the train to the airport, so please start dinner without us.",
  );
  const { recordingPath, clips } = recordOpus(speechSamples);
  const decodedRecording = decodeOpus(recordingPath);
  const joinedClips = clips.flatMap(({ filePath }) => [...decodeOpus(filePath)]);
  expect(clips.length).toBeGreaterThan(1);
  expect(joinedClips).toHaveLength(speechSamples.length);
  const difference = decodedRecording.map(
    (sample, index) => sample - (joinedClips[index] as number),
  );
  expect(findPeak(difference)).toBeLessThan(findPeak(decodedRecording) / 100);
  // The decoded recording must also be aligned with the original audio to within a millisecond.
  const shifts = Array.from({ length: 321 }, (_, index) => index - 160);
  const correlations = shifts.map((shift) => correlate(speechSamples, decodedRecording, shift));
  const bestShift = shifts[correlations.indexOf(Math.max(...correlations))] as number;
  expect(Math.abs(bestShift)).toBeLessThan(16);
});

const findPeak = (samples: Int16Array) =>
  samples.reduce((peak, sample) => Math.max(peak, Math.abs(sample)), 0);

const correlate = (a: Int16Array, b: Int16Array, shift: number) =>
  a.reduce((sum, sample, index) => sum + sample * (b[index + shift] ?? 0), 0);
