import { SAMPLE_RATE } from "../audioFiles";

/**
 * The volume of a quiet room and of loud speech, in decibels relative to the loudest possible
 * sound.
 */
const QUIET_ROOM_DECIBELS = -50;
const LOUD_SPEECH_DECIBELS = -4;

/** Returns the volume of the samples, from 0 (silence) to 1 (loud speech). */
function computeAudioLevel(samples: Int16Array): number {
  let energy = 0;
  for (const sample of samples) energy += sample * sample;
  const decibels = 10 * Math.log10(energy / samples.length / 32768 ** 2);
  const normalizedLevel = Math.min(
    1,
    Math.max(0, (decibels - QUIET_ROOM_DECIBELS) / (LOUD_SPEECH_DECIBELS - QUIET_ROOM_DECIBELS)),
  );
  // The fourth power keeps background noise near 0 and makes every syllable visible in the level
  // display.
  return normalizedLevel ** 4;
}

/** The number of levels in an `audio_ripples_data` event. */
const LEVEL_COUNT = 7;

export function computeAudioLevels(samples: Int16Array): number[] {
  const samplesPerLevel = Math.floor(samples.length / LEVEL_COUNT);
  return Array.from({ length: LEVEL_COUNT }, (_, index) =>
    computeAudioLevel(samples.subarray(index * samplesPerLevel, (index + 1) * samplesPerLevel)),
  );
}

const MIN_SILENCE_SAMPLES = 10 * SAMPLE_RATE;

/**
 * Calls `onSilence` after 10 seconds without sound. Calls it again only if there was a sound in
 * between.
 */
export class SilenceDetector {
  #silentSampleCount = 0;

  constructor(private readonly onSilence: () => void) {}

  addSamples(samples: Int16Array): void {
    const previousCount = this.#silentSampleCount;
    this.#silentSampleCount = computeAudioLevel(samples) > 0 ? 0 : previousCount + samples.length;
    if (previousCount < MIN_SILENCE_SAMPLES && this.#silentSampleCount >= MIN_SILENCE_SAMPLES)
      this.onSilence();
  }
}
