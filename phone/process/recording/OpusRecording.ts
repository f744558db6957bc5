import { SAMPLE_RATE } from "../../audioFiles";
import { OGG_SAMPLES_PER_PACKET, OggOpusStream } from "./OggOpusStream";
import { type OpusEncoder, SAMPLES_PER_FRAME } from "./OpusEncoder";
import type { RecordingFolder } from "./RecordingFolder";

/** Number of Ogg samples for each recorded sample. */
const OGG_SAMPLES_PER_RECORDED_SAMPLE = OGG_SAMPLES_PER_PACKET / SAMPLES_PER_FRAME;
/**
 * Number of extra packets at the start of a clip. A decoder that starts in the middle of speech
 * needs 80 ms until its output is correct.
 */
const LEAD_IN_PACKETS = 4;

/**
 * Writes a recording and its clips. The audio is encoded only once, and the clips consist of the
 * same packets as the recording. Each clip begins with a few packets from the previous clip. The
 * decoder needs them for a seamless transition, but the player skips their audio.
 */
export class OpusRecording {
  readonly #recordingStream: OggOpusStream;
  readonly #framesPerClip: number;
  readonly #frame = new Int16Array(SAMPLES_PER_FRAME);
  #frameLength = 0;
  #sampleCount = 0;
  #frameCount = 0;
  #clipPackets: Uint8Array[] = [];
  #leadInCount = 0;
  /** Number of samples that are already in finished clips. */
  #clippedSampleCount = 0;

  constructor(
    private readonly folder: RecordingFolder,
    private readonly encoder: OpusEncoder,
    clipSeconds: number,
  ) {
    this.#framesPerClip = Math.round((clipSeconds * SAMPLE_RATE) / SAMPLES_PER_FRAME);
    this.#recordingStream = new OggOpusStream(
      this.encoder.lookahead * OGG_SAMPLES_PER_RECORDED_SAMPLE,
    );
    folder.appendToRecording(this.#recordingStream.createHeader());
  }

  write(samples: Int16Array): void {
    let remainingSamples = samples;
    while (remainingSamples.length > 0) {
      const frameSamples = remainingSamples.subarray(0, SAMPLES_PER_FRAME - this.#frameLength);
      this.#frame.set(frameSamples, this.#frameLength);
      this.#frameLength += frameSamples.length;
      this.#sampleCount += frameSamples.length;
      remainingSamples = remainingSamples.subarray(frameSamples.length);
      if (this.#frameLength === SAMPLES_PER_FRAME) this.#encodeFrame();
    }
  }

  finish(): void {
    // Add silence until the encoder has returned all of the audio, because it returns audio with a
    // delay.
    try {
      while (this.#frameCount * SAMPLES_PER_FRAME < this.#sampleCount + this.encoder.lookahead) {
        this.#frame.fill(0, this.#frameLength);
        this.#encodeFrame();
      }
      if (this.#sampleCount > this.#clippedSampleCount)
        this.#writeClip(this.#sampleCount - this.#clippedSampleCount);
      this.folder.appendToRecording(
        this.#recordingStream.createLastPage(this.#sampleCount * OGG_SAMPLES_PER_RECORDED_SAMPLE),
      );
    } finally {
      this.folder.close();
      this.encoder.close();
    }
  }

  #encodeFrame(): void {
    const packet = this.encoder.encode(this.#frame);
    this.#frameLength = 0;
    this.#frameCount++;
    const page = this.#recordingStream.addPacket(packet);
    if (page) this.folder.appendToRecording(page);
    this.#clipPackets.push(packet);
    // Wait for one packet more than the clip's length, because the encoder returns audio with a
    // delay.
    if (this.#clipPackets.length > this.#leadInCount + this.#framesPerClip) {
      this.#writeClip(this.#framesPerClip * SAMPLES_PER_FRAME);
    }
  }

  #writeClip(sampleCount: number): void {
    const clipStream = new OggOpusStream(
      (this.#leadInCount * SAMPLES_PER_FRAME + this.encoder.lookahead) *
        OGG_SAMPLES_PER_RECORDED_SAMPLE,
    );
    const pages: Uint8Array[] = [clipStream.createHeader()];
    for (const packet of this.#clipPackets)
      pages.push(clipStream.addPacket(packet) ?? new Uint8Array());
    pages.push(clipStream.createLastPage(sampleCount * OGG_SAMPLES_PER_RECORDED_SAMPLE));
    this.folder.addClip(Buffer.concat(pages), (sampleCount / SAMPLE_RATE) * 1000);
    this.#clippedSampleCount += sampleCount;
    this.#clipPackets = this.#clipPackets.slice(-LEAD_IN_PACKETS - 1);
    this.#leadInCount = this.#clipPackets.length - 1;
  }
}
