import { SAMPLE_RATE } from "../../audioFiles";
import { OggOpusStream, PACKET_LENGTH } from "./OggOpusStream";
import { FRAME, type OpusEncoder } from "./OpusEncoder";
import type { RecordingFolder } from "./RecordingFolder";

/** Ogg's samples for each one recorded. */
const SCALE = PACKET_LENGTH / FRAME;
/** A decoder that starts in the middle of speech needs 80 ms to come right. */
const LEAD = 4;

/**
 * Sound is encoded once. A clip takes its packets out of the whole recording,
 * with a few from before that its player drops, so clips join without a seam.
 */
export class OpusRecording {
  readonly #whole: OggOpusStream;
  readonly #framesPerClip: number;
  readonly #frame = new Int16Array(FRAME);
  #filled = 0;
  #samples = 0;
  #frames = 0;
  #clip: Uint8Array[] = [];
  #lead = 0;
  /** Samples that lie in clips already. */
  #clipped = 0;

  constructor(
    private readonly folder: RecordingFolder,
    private readonly encoder: OpusEncoder,
    clipLength: number,
  ) {
    this.#framesPerClip = Math.round((clipLength * SAMPLE_RATE) / FRAME);
    this.#whole = new OggOpusStream(this.encoder.lookahead * SCALE);
    folder.append(this.#whole.header());
  }

  write(samples: Int16Array): void {
    let rest = samples;
    while (rest.length > 0) {
      const part = rest.subarray(0, FRAME - this.#filled);
      this.#frame.set(part, this.#filled);
      this.#filled += part.length;
      this.#samples += part.length;
      rest = rest.subarray(part.length);
      if (this.#filled === FRAME) this.#encode();
    }
  }

  finish(): void {
    // Silence pushes out what the encoder still holds back.
    try {
      while (this.#frames * FRAME < this.#samples + this.encoder.lookahead) {
        this.#frame.fill(0, this.#filled);
        this.#encode();
      }
      if (this.#samples > this.#clipped) this.#endClip(this.#samples - this.#clipped);
      this.folder.append(this.#whole.end(this.#samples * SCALE));
    } finally {
      this.folder.close();
      this.encoder.close();
    }
  }

  #encode(): void {
    const packet = this.encoder.encode(this.#frame);
    this.#filled = 0;
    this.#frames++;
    const page = this.#whole.add(packet);
    if (page) this.folder.append(page);
    this.#clip.push(packet);
    // One packet more than its length: the encoder is behind.
    if (this.#clip.length > this.#lead + this.#framesPerClip) {
      this.#endClip(this.#framesPerClip * FRAME);
    }
  }

  #endClip(samples: number): void {
    const stream = new OggOpusStream((this.#lead * FRAME + this.encoder.lookahead) * SCALE);
    const pages: Uint8Array[] = [stream.header()];
    for (const packet of this.#clip) pages.push(stream.add(packet) ?? new Uint8Array());
    pages.push(stream.end(samples * SCALE));
    this.folder.addClip(Buffer.concat(pages), (samples / SAMPLE_RATE) * 1000);
    this.#clipped += samples;
    this.#clip = this.#clip.slice(-LEAD - 1);
    this.#lead = this.#clip.length - 1;
  }
}
