import { SAMPLE_RATE } from "../../audioFiles";
import type { RecordingFolder } from "./RecordingFolder";

export class WavRecording {
  readonly #samplesPerClip: number;
  #samples = 0;
  #clip: Uint8Array[] = [];
  #clipSamples = 0;

  constructor(
    private readonly folder: RecordingFolder,
    clipLength: number,
  ) {
    this.#samplesPerClip = Math.round(clipLength * SAMPLE_RATE);
    folder.append(header(0));
  }

  write(samples: Int16Array): void {
    let rest = samples;
    while (rest.length > 0) {
      const part = rest.slice(0, this.#samplesPerClip - this.#clipSamples);
      const bytes = new Uint8Array(part.buffer);
      this.folder.append(bytes);
      this.#clip.push(bytes);
      this.#clipSamples += part.length;
      this.#samples += part.length;
      rest = rest.subarray(part.length);
      if (this.#clipSamples === this.#samplesPerClip) this.#endClip();
    }
    // The length stands at the beginning; a recording that is cut off is right so far.
    this.folder.rewrite(header(this.#samples));
  }

  finish(): void {
    try {
      if (this.#clipSamples > 0) this.#endClip();
    } finally {
      this.folder.close();
    }
  }

  #endClip(): void {
    const file = Buffer.concat([header(this.#clipSamples), ...this.#clip]);
    this.folder.addClip(file, (this.#clipSamples / SAMPLE_RATE) * 1000);
    this.#clip = [];
    this.#clipSamples = 0;
  }
}

function header(samples: number): Buffer {
  const size = samples * 2;
  const head = Buffer.alloc(44);
  head.write("RIFF");
  head.writeUInt32LE(36 + size, 4);
  head.write("WAVEfmt ", 8);
  head.writeUInt32LE(16, 16);
  head.writeUInt16LE(1, 20); // plain samples
  head.writeUInt16LE(1, 22); // channels
  head.writeUInt32LE(SAMPLE_RATE, 24);
  head.writeUInt32LE(SAMPLE_RATE * 2, 28);
  head.writeUInt16LE(2, 32);
  head.writeUInt16LE(16, 34);
  head.write("data", 36);
  head.writeUInt32LE(size, 40);
  return head;
}
