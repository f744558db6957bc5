import { execFileSync } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it, onTestFinished } from "vitest";
import { decodeOpus, speech } from "../../testing/speech";
import { Disk } from "../Disk";
import { OpusEncoder } from "./OpusEncoder";
import { OpusRecording } from "./OpusRecording";
import { listClips, RecordingFolder } from "./RecordingFolder";

function record(samples: Int16Array) {
  const audio = mkdtempSync(join(tmpdir(), "recording-"));
  onTestFinished(() => rmSync(audio, { recursive: true }));
  const folder = new RecordingFolder(audio, "ogg", new Disk(audio));
  const recording = new OpusRecording(folder, new OpusEncoder(16_000), 3);
  // As it comes from a microphone, in parts that fit no packet.
  for (let at = 0; at < samples.length; at += 250) recording.write(samples.subarray(at, at + 250));
  recording.finish();
  const clips = listClips(folder.paths.oggClipsPath);
  clips.sort((one, other) => one.fileIndex - other.fileIndex);
  return { whole: folder.paths.oggFilePath, clips };
}

it.each([
  ["nothing", 0, []],
  ["one sample", 1, [1]],
  ["exactly one clip", 48_000, [48_000]],
  ["one sample more", 48_001, [48_000, 1]],
  ["two clips and a half", 120_000, [48_000, 48_000, 24_000]],
])("keeps the length of %s", (_, length, clipLengths) => {
  const { whole, clips } = record(new Int16Array(length));
  expect(decodeOpus(whole)).toHaveLength(length);
  expect(clips.map(({ filePath }) => decodeOpus(filePath).length)).toEqual(clipLengths);
  for (const file of [whole, ...clips.map(({ filePath }) => filePath)]) {
    expect(execFileSync("opusinfo", [file]).toString()).not.toMatch(/warning|error/i);
  }
});

it("cuts speech into clips that join without a seam", () => {
  const spoken = speech("We missed the train to the airport, so please start dinner without us.");
  const { whole, clips } = record(spoken);
  const decoded = decodeOpus(whole);
  const joined = clips.flatMap(({ filePath }) => [...decodeOpus(filePath)]);
  expect(clips.length).toBeGreaterThan(1);
  expect(joined).toHaveLength(spoken.length);
  const difference = decoded.map((sample, at) => sample - (joined[at] as number));
  expect(loudest(difference)).toBeLessThan(loudest(decoded) / 100);
  // It also stands where it was spoken, to the millisecond.
  const shifts = Array.from({ length: 321 }, (_, index) => index - 160);
  const matches = shifts.map((shift) => correlation(spoken, decoded, shift));
  const best = shifts[matches.indexOf(Math.max(...matches))] as number;
  expect(Math.abs(best)).toBeLessThan(16);
});

const loudest = (samples: Int16Array) =>
  samples.reduce((most, one) => Math.max(most, Math.abs(one)), 0);

const correlation = (one: Int16Array, other: Int16Array, shift: number) =>
  one.reduce((sum, sample, at) => sum + sample * (other[at + shift] ?? 0), 0);
