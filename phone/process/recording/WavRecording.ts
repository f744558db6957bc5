import { SAMPLE_RATE } from "../../audioFiles";
import type { RecordingFolder } from "./RecordingFolder";

export class WavRecording {
  readonly #samplesPerClip: number;
  #sampleCount = 0;
  #clipParts: Uint8Array[] = [];
  #clipSampleCount = 0;

  constructor(
    private readonly folder: RecordingFolder,
    clipSeconds: number,
  ) {
    this.#samplesPerClip = Math.round(clipSeconds * SAMPLE_RATE);
    folder.appendToRecording(createWavHeader(0));
  }

  write(samples: Int16Array): void {
    let remainingSamples = samples;
    while (remainingSamples.length > 0) {
      const clipSamples = remainingSamples.slice(0, this.#samplesPerClip - this.#clipSampleCount);
      const bytes = new Uint8Array(clipSamples.buffer);
      this.folder.appendToRecording(bytes);
      this.#clipParts.push(bytes);
      this.#clipSampleCount += clipSamples.length;
      this.#sampleCount += clipSamples.length;
      remainingSamples = remainingSamples.subarray(clipSamples.length);
      if (this.#clipSampleCount === this.#samplesPerClip) this.#writeClip();
    }
    // Update the length in the file's header after each write, so that the recording can be played
    // even if it is interrupted.
    this.folder.overwriteRecordingStart(createWavHeader(this.#sampleCount));
  }

  finish(): void {
    try {
      if (this.#clipSampleCount > 0) this.#writeClip();
    } finally {
      this.folder.close();
    }
  }

  #writeClip(): void {
    const file = Buffer.concat([createWavHeader(this.#clipSampleCount), ...this.#clipParts]);
    this.folder.addClip(file, (this.#clipSampleCount / SAMPLE_RATE) * 1000);
    this.#clipParts = [];
    this.#clipSampleCount = 0;
  }
}

function createWavHeader(sampleCount: number): Buffer {
  const dataBytes = sampleCount * 2;
  const header = Buffer.alloc(44);
  header.write("RIFF");
  header.writeUInt32LE(36 + dataBytes, 4);
  header.write("WAVEfmt ", 8);
  header.writeUInt32LE(16, 16);
  header.writeUInt16LE(1, 20); // PCM
  header.writeUInt16LE(1, 22); // channels
  header.writeUInt32LE(SAMPLE_RATE, 24);
  header.writeUInt32LE(SAMPLE_RATE * 2, 28);
  header.writeUInt16LE(2, 32);
  header.writeUInt16LE(16, 34);
  header.write("data", 36);
  header.writeUInt32LE(dataBytes, 40);
  return header;
}
