import { execFileSync } from "node:child_process";

const WAV_HEADER_BYTES = 44;
const BYTES_PER_SECOND = 32_000;

/** Splits a WAV file into Opus clips, like the apps' recorder. */
export function splitIntoClips(wav: Buffer, clipSeconds = 3): Buffer[] {
  const clips: Buffer[] = [];
  for (
    let offset = WAV_HEADER_BYTES;
    offset < wav.length;
    offset += clipSeconds * BYTES_PER_SECOND
  ) {
    clips.push(encodeOpus(wav.subarray(offset, offset + clipSeconds * BYTES_PER_SECOND)));
  }
  return clips;
}

function encodeOpus(samples: Buffer): Buffer {
  const formatOptions = [
    "--quiet",
    "--raw",
    "--raw-rate",
    "16000",
    "--raw-chan",
    "1",
    "--bitrate",
    "16",
  ];
  return execFileSync("opusenc", [...formatOptions, "-", "-"], { input: samples });
}
