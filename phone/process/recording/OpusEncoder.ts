import koffi from "koffi";

/** Samples in one packet: 20 ms at 16 kHz. */
export const SAMPLES_PER_FRAME = 320;
const MAX_PACKET_BYTES = 1275;

const OPUS_APPLICATION_VOIP = 2048;
const OPUS_SET_BITRATE_REQUEST = 4002;
const OPUS_SET_VBR_REQUEST = 4006;
const OPUS_GET_LOOKAHEAD_REQUEST = 4027;

type OpusLibrary = ReturnType<typeof loadLibopus>;
let library: OpusLibrary | undefined;

function loadLibopus() {
  const opus = koffi.load("libopus.so.0");
  return {
    create: opus.func("void *opus_encoder_create(int32_t, int, int, _Out_ int *)"),
    destroy: opus.func("void opus_encoder_destroy(void *)"),
    control: opus.func("int opus_encoder_ctl(void *, int, ...)"),
    encode: opus.func("int opus_encode(void *, const int16_t *, int, _Out_ uint8_t *, int32_t)"),
  };
}

/**
 * Returns whether libopus is installed. Without it, the simulated phone can record only WAV files.
 */
export function canEncodeOpus(): boolean {
  try {
    library ??= loadLibopus();
    return true;
  } catch {
    return false;
  }
}

/** Encodes mono speech at 16 kHz in packets of equal size. */
export class OpusEncoder {
  /** The encoder's delay in samples. The decoded audio begins with this many extra samples. */
  readonly lookahead: number;
  readonly #library: OpusLibrary;
  readonly #encoder: unknown;
  readonly #packet = new Uint8Array(MAX_PACKET_BYTES);

  constructor(bitRate: number) {
    library ??= loadLibopus();
    this.#library = library;
    const status = [0];
    this.#encoder = library.create(16_000, 1, OPUS_APPLICATION_VOIP, status);
    throwOnOpusError(status[0]);
    throwOnOpusError(library.control(this.#encoder, OPUS_SET_BITRATE_REQUEST, "int", bitRate));
    throwOnOpusError(library.control(this.#encoder, OPUS_SET_VBR_REQUEST, "int", 0));
    const lookahead = new Int32Array(1);
    throwOnOpusError(
      library.control(this.#encoder, OPUS_GET_LOOKAHEAD_REQUEST, "int32_t *", lookahead),
    );
    this.lookahead = lookahead[0] ?? 0;
  }

  encode(frame: Int16Array): Uint8Array {
    const size = this.#library.encode(
      this.#encoder,
      frame,
      SAMPLES_PER_FRAME,
      this.#packet,
      MAX_PACKET_BYTES,
    );
    throwOnOpusError(size);
    return this.#packet.slice(0, size);
  }

  close(): void {
    this.#library.destroy(this.#encoder);
  }
}

function throwOnOpusError(status: number | undefined): void {
  if (status === undefined || status < 0) throw new Error(`The Opus encoder failed (${status}).`);
}
