import { SAMPLE_RATE } from "./decodeAudio";
import type { RecogniserPool, Utterance } from "./RecogniserPool";
import type { Grammar, RecognisedWord, RecognitionResult } from "./recogniserMessages";

/**
 * An utterance ends at a pause after the minimum length. Without a pause, it ends at the quietest
 * moment of the clip that exceeds the maximum length.
 */
const MIN_UTTERANCE_SECONDS = 6;
const MAX_UTTERANCE_SECONDS = 12;

/**
 * Length of the clips that the apps send. Uploaded recordings are split into clips of this length,
 * too.
 */
const CLIP_SAMPLES = 3 * SAMPLE_RATE;

/** Length and step of the sliding window in which the volume is measured to find pauses. */
const VOLUME_WINDOW_SAMPLES = 0.2 * SAMPLE_RATE;
const VOLUME_WINDOW_STEP_SAMPLES = 0.05 * SAMPLE_RATE;

/**
 * A window counts as a pause if its volume is below this fraction of the volume of the surrounding
 * speech.
 */
const PAUSE_LEVEL_RATIO = 0.1;

/**
 * Speech must be at least this many times louder than the background noise. Quieter noise counts as
 * `MIN_NOISE_LEVEL`.
 */
const MIN_VOICE_TO_NOISE_RATIO = 4;
const MIN_NOISE_LEVEL = 10;

/**
 * Minimum and maximum number of speech windows that are used to adapt the recogniser to the
 * speaker's voice. Fewer are not enough, and more don't improve the result.
 */
const MIN_SPEECH_WINDOWS = SAMPLE_RATE / VOLUME_WINDOW_SAMPLES;
const MAX_SPEECH_WINDOWS = (2 * CLIP_SAMPLES) / VOLUME_WINDOW_SAMPLES;

/**
 * Longer recordings are not compared with a grammar, because they can't be a single instruction.
 */
const MAX_INSTRUCTION_SAMPLES = 30 * SAMPLE_RATE;

/**
 * Minimum quality of a match with a grammar: its score must be above this factor times the score
 * for free speech. Scores of recognised words are negative.
 */
const GRAMMAR_SCORE_FACTOR = 0.65;

/**
 * Transcribes a recording while it is still arriving. Utterances are recognised in parallel, so
 * little work is left when the user stops speaking.
 */
export class RecordingTranscriber {
  /** The length of the whole recording in samples. */
  sampleCount = 0;
  readonly #results: Promise<RecognitionResult>[] = [];
  readonly #instructionSamples: Int16Array[] = [];
  #utterance: Utterance | null = null;
  #utteranceLength = 0;
  #previousClip: Int16Array = new Int16Array();
  /**
   * The latest parts of the recording that contain speech. Until the user speaks, they contain
   * background noise.
   */
  #speechWindows: { samples: Int16Array; level: number }[] = [];
  #maxLevel = 0;
  #minLevel = Number.POSITIVE_INFINITY;
  /**
   * The beginning of an utterance that has not been sent to a recogniser yet, because there is not
   * enough speech to adapt the recogniser to the speaker's voice.
   */
  #pendingSamples: Int16Array[] = [];

  constructor(private readonly recogniserPool: RecogniserPool) {}

  get durationSeconds(): number {
    return this.sampleCount / SAMPLE_RATE;
  }

  addSamples(samples: Int16Array): void {
    if (this.sampleCount <= MAX_INSTRUCTION_SAMPLES) this.#instructionSamples.push(samples);
    this.sampleCount += samples.length;
    for (let offset = 0; offset < samples.length; offset += CLIP_SAMPLES) {
      this.#addClip(samples.subarray(offset, offset + CLIP_SAMPLES));
    }
  }

  /**
   * Returns the recognised words. If `chooseGrammar` returns a grammar for these words, the
   * recording is recognised again with that grammar, and a good match replaces the words.
   */
  async finish(chooseGrammar: (words: string) => Grammar | undefined): Promise<RecognisedWord[]> {
    this.#endUtterance();
    const results = await Promise.all(this.#results);
    const grammar = chooseGrammar(joinWords(joinRecognisedWords(results)));
    if (!grammar || this.sampleCount === 0 || this.sampleCount > MAX_INSTRUCTION_SAMPLES)
      return joinRecognisedWords(results);

    // The second recognition is fast, because the grammar allows far fewer sentences than free
    // speech.
    const instruction = await this.#recogniseWithGrammar(
      concatSamples(this.#instructionSamples),
      grammar,
    );
    const score = results.reduce((sum, result) => sum + result.score, 0);
    // Scores are negative, and a score closer to 0 is better. A result without words has the score
    // 0, so exclude it.
    const matchesGrammar =
      instruction.words.length > 0 && instruction.score > score * GRAMMAR_SCORE_FACTOR;
    return matchesGrammar ? instruction.words : joinRecognisedWords(results);
  }

  /** Ends the current utterance of a discarded recording. */
  cancel(): void {
    this.#pendingSamples = [];
    this.#endUtterance();
  }

  #addClip(clip: Int16Array): void {
    const utteranceEnd = this.#findUtteranceEnd(
      clip,
      measureVolume(concatSamples([this.#previousClip, clip])),
    );
    this.#previousClip = clip;
    this.#updateSpeechWindows(clip);
    this.#addToUtterance(clip.subarray(0, utteranceEnd));
    if (utteranceEnd === clip.length) return;
    this.#endUtterance();
    this.#addToUtterance(clip.subarray(utteranceEnd));
  }

  #updateSpeechWindows(clip: Int16Array): void {
    for (let offset = 0; offset < clip.length; offset += VOLUME_WINDOW_SAMPLES) {
      const samples = clip.subarray(offset, offset + VOLUME_WINDOW_SAMPLES);
      const level = measureVolume(samples);
      this.#maxLevel = Math.max(this.#maxLevel, level);
      this.#minLevel = Math.max(MIN_NOISE_LEVEL, Math.min(this.#minLevel, level));
      this.#speechWindows.push({ samples, level });
    }
    this.#speechWindows = this.#speechWindows
      .filter(({ level }) => level > this.#maxLevel * PAUSE_LEVEL_RATIO)
      .slice(-MAX_SPEECH_WINDOWS);
  }

  #addToUtterance(samples: Int16Array): void {
    this.#utteranceLength += samples.length;
    if (this.#utterance) this.#utterance.addSamples(samples);
    else this.#pendingSamples.push(samples);
    const hasSpeech = this.#maxLevel > this.#minLevel * MIN_VOICE_TO_NOISE_RATIO;
    if (hasSpeech && this.#speechWindows.length >= MIN_SPEECH_WINDOWS) this.#beginUtterance();
  }

  #beginUtterance(): void {
    if (this.#pendingSamples.length === 0) return;
    const speechSamples = this.#speechWindows.map(({ samples }) => samples);
    this.#utterance = this.recogniserPool.startUtterance(
      concatSamples(speechSamples.length > 0 ? speechSamples : this.#pendingSamples),
    );
    for (const samples of this.#pendingSamples.splice(0)) this.#utterance.addSamples(samples);
  }

  #endUtterance(): void {
    this.#beginUtterance();
    if (this.#utterance) this.#results.push(this.#utterance.finish());
    this.#utterance = null;
    this.#utteranceLength = 0;
  }

  #recogniseWithGrammar(samples: Int16Array, grammar: Grammar): Promise<RecognitionResult> {
    const utterance = this.recogniserPool.startUtterance(samples, grammar);
    utterance.addSamples(samples);
    return utterance.finish();
  }

  /**
   * Returns the sample offset at which the utterance ends within the clip, or the clip's length if
   * the utterance continues in the next clip.
   */
  #findUtteranceEnd(clip: Int16Array, speechLevel: number): number {
    let minLevel = Number.POSITIVE_INFINITY;
    let utteranceEnd = clip.length;
    const start = Math.max(0, MIN_UTTERANCE_SECONDS * SAMPLE_RATE - this.#utteranceLength);
    for (
      let offset = start;
      offset + VOLUME_WINDOW_SAMPLES <= clip.length;
      offset += VOLUME_WINDOW_STEP_SAMPLES
    ) {
      const level = measureVolume(clip.subarray(offset, offset + VOLUME_WINDOW_SAMPLES));
      if (level < minLevel) {
        minLevel = level;
        utteranceEnd = offset + VOLUME_WINDOW_SAMPLES / 2;
      }
    }
    const isLong = this.#utteranceLength + clip.length > MAX_UTTERANCE_SECONDS * SAMPLE_RATE;
    return isLong || minLevel < speechLevel * PAUSE_LEVEL_RATIO ? utteranceEnd : clip.length;
  }
}

export const joinWords = (words: RecognisedWord[]) => words.map((word) => word.text).join(" ");

/**
 * Joins the words of all utterances. If a pause was split between two utterances, the lengths of
 * both parts are added.
 */
function joinRecognisedWords(results: RecognitionResult[]): RecognisedWord[] {
  const words: RecognisedWord[] = [];
  let previousPause = 0;
  for (const result of results) {
    const [first, ...otherWords] = result.words;
    if (first) words.push({ text: first.text, pause: previousPause + first.pause }, ...otherWords);
    previousPause = first ? result.pause : previousPause + result.pause;
  }
  return words;
}

function measureVolume(samples: Int16Array): number {
  let sum = 0;
  for (const sample of samples) sum += sample * sample;
  return Math.sqrt(sum / (samples.length || 1));
}

function concatSamples(parts: Int16Array[]): Int16Array {
  const joined = new Int16Array(parts.reduce((sum, part) => sum + part.length, 0));
  let offset = 0;
  for (const part of parts) {
    joined.set(part, offset);
    offset += part.length;
  }
  return joined;
}
