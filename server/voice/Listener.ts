import { SAMPLE_RATE } from "./decodeAudio";
import type { Recogniser, Utterance } from "./Recogniser";
import type { Grammar, Heard, HeardWord } from "./recogniserMessages";

/** Seconds. A pause after the first of them ends an utterance, the second does in any case. */
const SHORTEST_UTTERANCE = 6;
const LONGEST_UTTERANCE = 12;

/** Recordings come in pieces of this length, uploads are cut into them. */
const PIECE = 3 * SAMPLE_RATE;

/** The window in which silence is looked for, and how far it moves. */
const WINDOW = 0.2 * SAMPLE_RATE;
const STEP = 0.05 * SAMPLE_RATE;

/** A window is a pause when it is quieter than this part of the speech around it. */
const PAUSE_LEVEL = 0.1;

/** A voice is so many times louder than the room, and a room without any sound still has this level. */
const OVER_ROOM = 4;
const SILENCE = 10;

/** Windows. Less speech does not tell how somebody sounds, more is not needed. */
const ENOUGH_SPEECH = SAMPLE_RATE / WINDOW;
const MOST_SPEECH = (2 * PIECE) / WINDOW;

/** Longer recordings are no single instruction. */
const LONGEST_INSTRUCTION = 30 * SAMPLE_RATE;

/** How much better an instruction has to fit its grammar than free speech fits. */
const GRAMMAR_GAIN = 0.65;

/**
 * Hears one recording while it still comes in. Utterances go to processes of
 * their own, so that little is left to do when the speaker stops.
 */
export class Listener {
  /** Of the whole recording. */
  samples = 0;
  readonly #heard: Promise<Heard>[] = [];
  readonly #beginning: Int16Array[] = [];
  #utterance: Utterance | null = null;
  #length = 0;
  #before: Int16Array = new Int16Array();
  /** The speaker's last words, without the pauses; the room, until somebody speaks. */
  #voice: { samples: Int16Array; level: number }[] = [];
  #loudest = 0;
  #quietest = Number.POSITIVE_INFINITY;
  /** Of the utterance, until there is enough of the voice to begin it with. */
  #waiting: Int16Array[] = [];

  constructor(private readonly recogniser: Recogniser) {}

  get seconds(): number {
    return this.samples / SAMPLE_RATE;
  }

  add(samples: Int16Array): void {
    if (this.samples <= LONGEST_INSTRUCTION) this.#beginning.push(samples);
    this.samples += samples.length;
    for (let from = 0; from < samples.length; from += PIECE) {
      this.#addPiece(samples.subarray(from, from + PIECE));
    }
  }

  /** With a grammar for what was heard: one of its sentences, if that is what was said. */
  async end(grammarFor: (words: string) => Grammar | undefined): Promise<HeardWord[]> {
    this.#endUtterance();
    const heard = await Promise.all(this.#heard);
    const grammar = grammarFor(wordsOf(join(heard)));
    if (!grammar || this.samples === 0 || this.samples > LONGEST_INSTRUCTION) return join(heard);

    // Hardly any work, and the process that has just heard the speaker does it.
    const instruction = await this.#hear(concat(this.#beginning), grammar);
    const score = heard.reduce((sum, each) => sum + each.score, 0);
    // Scores are negative.
    const fits = instruction.words.length > 0 && instruction.score > score * GRAMMAR_GAIN;
    return fits ? instruction.words : join(heard);
  }

  /** Nobody waits for the words any more. */
  cancel(): void {
    this.#waiting = [];
    this.#endUtterance();
  }

  #addPiece(piece: Int16Array): void {
    const cut = this.#findCut(piece, loudness(concat([this.#before, piece])));
    this.#before = piece;
    this.#learnVoice(piece);
    this.#feed(piece.subarray(0, cut));
    if (cut === piece.length) return;
    this.#endUtterance();
    this.#feed(piece.subarray(cut));
  }

  #learnVoice(piece: Int16Array): void {
    for (let at = 0; at < piece.length; at += WINDOW) {
      const samples = piece.subarray(at, at + WINDOW);
      const level = loudness(samples);
      this.#loudest = Math.max(this.#loudest, level);
      this.#quietest = Math.max(SILENCE, Math.min(this.#quietest, level));
      this.#voice.push({ samples, level });
    }
    this.#voice = this.#voice
      .filter(({ level }) => level > this.#loudest * PAUSE_LEVEL)
      .slice(-MOST_SPEECH);
  }

  #feed(samples: Int16Array): void {
    this.#length += samples.length;
    if (this.#utterance) this.#utterance.feed(samples);
    else this.#waiting.push(samples);
    const isHeard = this.#loudest > this.#quietest * OVER_ROOM;
    if (isHeard && this.#voice.length >= ENOUGH_SPEECH) this.#beginUtterance();
  }

  #beginUtterance(): void {
    if (this.#waiting.length === 0) return;
    const voice = this.#voice.map(({ samples }) => samples);
    this.#utterance = this.recogniser.begin(concat(voice.length > 0 ? voice : this.#waiting));
    for (const samples of this.#waiting.splice(0)) this.#utterance.feed(samples);
  }

  #endUtterance(): void {
    this.#beginUtterance();
    if (this.#utterance) this.#heard.push(this.#utterance.end());
    this.#utterance = null;
    this.#length = 0;
  }

  #hear(samples: Int16Array, grammar: Grammar): Promise<Heard> {
    const utterance = this.recogniser.begin(samples, grammar);
    utterance.feed(samples);
    return utterance.end();
  }

  /** Where the utterance ends within this piece; its length when it goes on. */
  #findCut(piece: Int16Array, speech: number): number {
    let quietest = Number.POSITIVE_INFINITY;
    let cut = piece.length;
    const from = Math.max(0, SHORTEST_UTTERANCE * SAMPLE_RATE - this.#length);
    for (let at = from; at + WINDOW <= piece.length; at += STEP) {
      const level = loudness(piece.subarray(at, at + WINDOW));
      if (level < quietest) {
        quietest = level;
        cut = at + WINDOW / 2;
      }
    }
    const isLong = this.#length + piece.length > LONGEST_UTTERANCE * SAMPLE_RATE;
    return isLong || quietest < speech * PAUSE_LEVEL ? cut : piece.length;
  }
}

export const wordsOf = (heard: HeardWord[]) => heard.map((word) => word.text).join(" ");

/** Silence where an utterance was cut belongs to one pause. */
function join(heard: Heard[]): HeardWord[] {
  const words: HeardWord[] = [];
  let before = 0;
  for (const each of heard) {
    const [first, ...others] = each.words;
    if (first) words.push({ text: first.text, pause: before + first.pause }, ...others);
    before = first ? each.pause : before + each.pause;
  }
  return words;
}

function loudness(samples: Int16Array): number {
  let sum = 0;
  for (const sample of samples) sum += sample * sample;
  return Math.sqrt(sum / (samples.length || 1));
}

function concat(pieces: Int16Array[]): Int16Array {
  const whole = new Int16Array(pieces.reduce((sum, each) => sum + each.length, 0));
  let at = 0;
  for (const piece of pieces) {
    whole.set(piece, at);
    at += piece.length;
  }
  return whole;
}
