import { SAMPLE_RATE } from "../audioFiles";

/** A quiet room and loud speech, in decibels of the loudest possible sound. */
const QUIET = -50;
const LOUD = -8;

/** How loud samples are, from 0 for silence to 1. */
function levelOf(samples: Int16Array): number {
  let energy = 0;
  for (const sample of samples) energy += sample * sample;
  const decibels = 10 * Math.log10(energy / samples.length / 32768 ** 2);
  const share = Math.min(1, Math.max(0, (decibels - QUIET) / (LOUD - QUIET)));
  // The noise of a room stays near 0, and speech moves over most of the range.
  return share ** 2;
}

/** As many levels at a time as a voice button draws. */
const LEVELS = 7;
const TENTH = SAMPLE_RATE / 10;

/** Tells the levels of the last tenth of a second, ten times a second. */
export class LevelMeter {
  readonly #heard = new Int16Array(TENTH);
  #filled = 0;

  constructor(private readonly tell: (levels: number[]) => void) {}

  hear(samples: Int16Array): void {
    let rest = samples;
    while (rest.length > 0) {
      const part = rest.subarray(0, TENTH - this.#filled);
      this.#heard.set(part, this.#filled);
      this.#filled += part.length;
      rest = rest.subarray(part.length);
      if (this.#filled < TENTH) return;
      this.#filled = 0;
      const length = Math.floor(TENTH / LEVELS);
      this.tell(
        Array.from({ length: LEVELS }, (_, index) =>
          levelOf(this.#heard.subarray(index * length, (index + 1) * length)),
        ),
      );
    }
  }
}

const LONG_SILENCE = 10 * SAMPLE_RATE;

/** Tells once when nothing was heard for 10 seconds. */
export class SilenceWatch {
  #silent = 0;

  constructor(private readonly tell: () => void) {}

  hear(samples: Int16Array): void {
    const before = this.#silent;
    this.#silent = levelOf(samples) > 0 ? 0 : before + samples.length;
    if (before < LONG_SILENCE && this.#silent >= LONG_SILENCE) this.tell();
  }
}
