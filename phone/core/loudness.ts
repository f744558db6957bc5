/** Below this a room counts as silent, in decibels under the loudest possible sound. */
const FLOOR = -50;
/** Speech close to the microphone comes near it. */
const LOUD = -14;

/** How loud samples sound, from 0 for silence to 1. */
export function loudness(samples: Int16Array): number {
  let energy = 0;
  for (const sample of samples) energy += sample * sample;
  const decibels = 10 * Math.log10(energy / samples.length / 32768 ** 2);
  return Math.min(1, Math.max(0, (decibels - FLOOR) / (LOUD - FLOOR)));
}
