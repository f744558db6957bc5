/** Words that cannot be misheard: each is a tone of its own, with a pause behind it. */
const RATE = 16_000;
const TONES = Array.from({ length: 20 }, (_, word) => Math.round(300 * 2 ** (word / 6)));

/** In milliseconds. */
export const TONE_TIME = 240;
export const WORD_TIME = 2 * TONE_TIME;

/** In samples: how much is listened to at once. */
const FRAME = RATE / 50;
/** A tone that fills fewer frames than this was cut off. */
const FEWEST_FRAMES = (TONE_TIME / 20) * 0.75;
const QUIET = 1000;

export const toneWord = (count: number): number => count % TONES.length;

/** The words one after another. */
export function toneSpeech(count: number): Int16Array {
  const samples = new Int16Array((count * WORD_TIME * RATE) / 1000);
  for (let word = 0; word < count; word++) {
    const start = (word * WORD_TIME * RATE) / 1000;
    const step = (2 * Math.PI * (TONES[toneWord(word)] as number)) / RATE;
    for (let at = 0; at < (TONE_TIME * RATE) / 1000; at++) {
      samples[start + at] = 12_000 * Math.sin(step * at);
    }
  }
  return samples;
}

/** Every whole word in a recording. */
export function hearTones(samples: Int16Array): number[] {
  const words: number[] = [];
  let heard = -1;
  let frames = 0;
  for (let at = 0; at + FRAME <= samples.length + FRAME; at += FRAME) {
    const tone = at + FRAME <= samples.length ? toneIn(samples.subarray(at, at + FRAME)) : -1;
    if (tone === heard) {
      frames++;
      continue;
    }
    if (heard >= 0 && frames >= FEWEST_FRAMES) words.push(heard);
    heard = tone;
    frames = 1;
  }
  return words;
}

function toneIn(frame: Int16Array): number {
  const powers = TONES.map((tone) => {
    const turn = 2 * Math.cos((2 * Math.PI * tone) / RATE);
    let [last, before] = [0, 0];
    for (const sample of frame) [last, before] = [sample + turn * last - before, last];
    return Math.sqrt(Math.max(0, last * last + before * before - turn * last * before));
  });
  const loudest = Math.max(...powers);
  return loudest > (QUIET * FRAME) / 2 ? powers.indexOf(loudest) : -1;
}
