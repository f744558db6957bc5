/**
 * Artificial speech for tests that must recognize every word without errors. Each word is a tone
 * with its own frequency, followed by a pause.
 */
import { SAMPLE_RATE } from "../audioFiles";

const TONE_FREQUENCIES = Array.from({ length: 20 }, (_, word) => Math.round(300 * 2 ** (word / 6)));

/** The length of a word's tone. The pause after it is equally long. */
export const TONE_DURATION_MS = 240;
export const WORD_DURATION_MS = 2 * TONE_DURATION_MS;

/** Number of samples that are analyzed at a time. */
const SAMPLES_PER_FRAME = SAMPLE_RATE / 50;
/** Minimum length of a tone, in frames. A shorter tone was cut off, and doesn't count as a word. */
const MIN_FRAMES_PER_TONE = (TONE_DURATION_MS / 20) * 0.75;
const MIN_AMPLITUDE = 1000;

export const getToneWordIndex = (index: number): number => index % TONE_FREQUENCIES.length;

/** Returns audio that contains the first `wordCount` words. */
export function createToneSpeech(wordCount: number): Int16Array {
  const samples = new Int16Array((wordCount * WORD_DURATION_MS * SAMPLE_RATE) / 1000);
  for (let word = 0; word < wordCount; word++) {
    const start = (word * WORD_DURATION_MS * SAMPLE_RATE) / 1000;
    const phaseStep =
      (2 * Math.PI * (TONE_FREQUENCIES[getToneWordIndex(word)] as number)) / SAMPLE_RATE;
    for (let offset = 0; offset < (TONE_DURATION_MS * SAMPLE_RATE) / 1000; offset++) {
      samples[start + offset] = 12_000 * Math.sin(phaseStep * offset);
    }
  }
  return samples;
}

/**
 * Returns the indexes of the words in the recording. Skips words of which more than a quarter is
 * missing.
 */
export function recognizeTones(samples: Int16Array): number[] {
  const words: number[] = [];
  let currentWord = -1;
  let frameCount = 0;
  // The last round, which has no complete frame, ends the last word.
  for (let offset = 0; offset <= samples.length; offset += SAMPLES_PER_FRAME) {
    const word =
      offset + SAMPLES_PER_FRAME <= samples.length
        ? detectTone(samples.subarray(offset, offset + SAMPLES_PER_FRAME))
        : -1;
    if (word === currentWord) {
      frameCount++;
      continue;
    }
    if (currentWord >= 0 && frameCount >= MIN_FRAMES_PER_TONE) words.push(currentWord);
    currentWord = word;
    frameCount = 1;
  }
  return words;
}

function detectTone(frame: Int16Array): number {
  const powers = TONE_FREQUENCIES.map((frequency) => {
    const coefficient = 2 * Math.cos((2 * Math.PI * frequency) / SAMPLE_RATE);
    let [previous, beforePrevious] = [0, 0];
    for (const sample of frame)
      [previous, beforePrevious] = [sample + coefficient * previous - beforePrevious, previous];
    return Math.sqrt(
      Math.max(
        0,
        previous * previous +
          beforePrevious * beforePrevious -
          coefficient * previous * beforePrevious,
      ),
    );
  });
  const maxPower = Math.max(...powers);
  return maxPower > (MIN_AMPLITUDE * SAMPLES_PER_FRAME) / 2 ? powers.indexOf(maxPower) : -1;
}
