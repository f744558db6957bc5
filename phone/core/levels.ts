import { SAMPLE_RATE } from "../audioFiles";

/** A quiet room and loud speech, in decibels of the loudest possible sound. */
const QUIET = -50;
const LOUD = -4;

/** How loud samples are, from 0 for silence to 1. */
function levelOf(samples: Int16Array): number {
  let energy = 0;
  for (const sample of samples) energy += sample * sample;
  const decibels = 10 * Math.log10(energy / samples.length / 32768 ** 2);
  const share = Math.min(1, Math.max(0, (decibels - QUIET) / (LOUD - QUIET)));
  // The noise of a room stays near 0, and one can see each syllable.
  return share ** 4;
}

/** As many levels as a voice button draws. */
const LEVELS = 7;

export function levelsOf(samples: Int16Array): number[] {
  const length = Math.floor(samples.length / LEVELS);
  return Array.from({ length: LEVELS }, (_, index) =>
    levelOf(samples.subarray(index * length, (index + 1) * length)),
  );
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
