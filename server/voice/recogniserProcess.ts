/**
 * The child process that recognises speech. It is separate from the server, because recognition
 * keeps a CPU core busy for seconds, and because the library can crash.
 */
import koffi from "koffi";
import {
  type Grammar,
  NOT_INSTALLED_EXIT_CODE,
  type RecognisedWord,
  type RecogniserMessage,
  type RecognitionResult,
} from "./recogniserMessages";

const MODEL_FOLDER = "/usr/share/pocketsphinx/model/en-us";

/**
 * Maximum number of samples per call, unless the call contains a whole utterance. With larger
 * blocks, the library writes beyond its buffers.
 */
const MAX_BLOCK_SAMPLES = 2048;

const FRAMES_PER_SECOND = 100;

/** The library's name for its default search, which recognises free speech. */
const DEFAULT_SEARCH_NAME = "_default";

/**
 * Loads version 3 or version 5 of the speech library. Two functions have different names in version
 * 5.
 */
function loadSpeechLibrary() {
  try {
    return { library: koffi.load("libpocketsphinx.so.3"), addVerb: "set", activateVerb: "set" };
  } catch {
    return {
      library: koffi.load("libpocketsphinx.so.5"),
      addVerb: "add",
      activateVerb: "activate",
    };
  }
}

function bindSpeechLibrary() {
  const { library, addVerb, activateVerb } = loadSpeechLibrary();
  return {
    setLogFile: library.func("int err_set_logfile(const char *path)"),
    parseArguments: library.func(
      "void *cmd_ln_parse_r(void *config, void *known, int count, const char **values, int strict)",
    ),
    knownArguments: library.func("void *ps_args()"),
    createDecoder: library.func("void *ps_init(void *config)"),
    setGrammar: library.func(
      `int ps_${addVerb}_jsgf_string(void *decoder, const char *name, const char *grammar)`,
    ),
    setSearch: library.func(`int ps_${activateVerb}_search(void *decoder, const char *name)`),
    findWord: library.func("void *ps_lookup_word(void *decoder, const char *word)"),
    startUtterance: library.func("int ps_start_utt(void *decoder)"),
    processSamples: library.func(
      "int ps_process_raw(void *decoder, int16_t *samples, size_t count, int skip, int whole)",
    ),
    endUtterance: library.func("int ps_end_utt(void *decoder)"),
    getResult: library.func("const char *ps_get_hyp(void *decoder, _Out_ int32_t *score)"),
    getFirstSegment: library.func("void *ps_seg_iter(void *decoder)"),
    getNextSegment: library.func("void *ps_seg_next(void *part)"),
    getWord: library.func("const char *ps_seg_word(void *part)"),
    getFrames: library.func("void ps_seg_frames(void *part, _Out_ int *first, _Out_ int *last)"),
  };
}

class SpeechDecoder {
  readonly #library = bindSpeechLibrary();
  readonly #decoder: unknown;

  constructor() {
    const library = this.#library;
    library.setLogFile("/dev/null");
    const args = ["", "-hmm", `${MODEL_FOLDER}/en-us`, "-lm", `${MODEL_FOLDER}/en-us.lm.bin`];
    // `-maxhmmpf` limits the number of hypotheses. A limit ten times as high takes 25% longer and
    // doesn't improve the result.
    args.push("-dict", `${MODEL_FOLDER}/cmudict-en-us.dict`, "-maxhmmpf", "3000");
    const config = library.parseArguments(null, library.knownArguments(), args.length, args, 1);
    this.#decoder = config && library.createDecoder(config);
    if (!this.#decoder) throw new Error("The model of the speech recogniser is missing.");
    library.setGrammar(this.#decoder, "short", "#JSGF V1.0; grammar short; public <all> = yes;");
  }

  startUtterance(voiceSample: Int16Array, grammar?: Grammar): void {
    this.#adaptToVoice(voiceSample);
    if (grammar) {
      this.#library.setGrammar(this.#decoder, "grammar", this.#formatGrammar(grammar));
      this.#library.setSearch(this.#decoder, "grammar");
    } else {
      this.#library.setSearch(this.#decoder, DEFAULT_SEARCH_NAME);
    }
    this.#library.startUtterance(this.#decoder);
  }

  addSamples(samples: Int16Array): void {
    for (let offset = 0; offset < samples.length; offset += MAX_BLOCK_SAMPLES) {
      const block = samples.subarray(offset, offset + MAX_BLOCK_SAMPLES);
      this.#library.processSamples(this.#decoder, block, block.length, 0, 0);
    }
  }

  finishUtterance(): RecognitionResult {
    const library = this.#library;
    library.endUtterance(this.#decoder);
    const score = [0];
    if (!library.getResult(this.#decoder, score)) return { words: [], pause: 0, score: 0 };
    const words: RecognisedWord[] = [];
    let silentFrames = 0;
    for (
      let segment = library.getFirstSegment(this.#decoder);
      segment;
      segment = library.getNextSegment(segment)
    ) {
      const text: string = library.getWord(segment);
      const [first, last] = [[0], [0]];
      library.getFrames(segment, first, last);
      // These segments are silence, breathing, noise or internal steps of the grammar. Count them
      // as a pause.
      if (/^[<[+(]/.test(text)) {
        silentFrames += (last[0] ?? 0) - (first[0] ?? 0) + 1;
        continue;
      }
      // Remove the number of an alternative pronunciation: "to(3)" becomes "to".
      words.push({ text: text.replace(/\(\d+\)$/, ""), pause: silentFrames / FRAMES_PER_SECOND });
      silentFrames = 0;
    }
    return { words, pause: silentFrames / FRAMES_PER_SECOND, score: score[0] ?? 0 };
  }

  /**
   * Adapts the decoder to the speaker's voice. The decoder compares speech with the average of
   * earlier utterances, and these may be from another speaker. Processing a sample of the new voice
   * first corrects the average. A tiny grammar keeps this fast.
   */
  #adaptToVoice(voiceSample: Int16Array): void {
    this.#library.setSearch(this.#decoder, "short");
    this.#library.startUtterance(this.#decoder);
    this.#library.processSamples(this.#decoder, voiceSample, voiceSample.length, 1, 1);
    this.#library.endUtterance(this.#decoder);
  }

  /**
   * Converts a grammar to JSGF. Leaves out sentences with unknown words, because the library would
   * reject the whole grammar.
   */
  #formatGrammar(grammar: Grammar): string {
    const isKnownWord = (word: string) =>
      /^[<[\]()|*+]/.test(word) || this.#library.findWord(this.#decoder, word) !== null;
    const rules = Object.entries(grammar).map(([name, sentences]) => {
      const knownSentences = sentences.filter((sentence) => sentence.split(" ").every(isKnownWord));
      return `${name === "all" ? "public " : ""}<${name}> = ${knownSentences.join(" | ") || "<VOID>"};`;
    });
    return `#JSGF V1.0; grammar grammar; ${rules.join(" ")}`;
  }
}

function main(): void {
  // Exit when the server has ended.
  process.on("disconnect", () => process.exit());
  let decoder: SpeechDecoder;
  try {
    decoder = new SpeechDecoder();
  } catch {
    process.exit(NOT_INSTALLED_EXIT_CODE);
  }
  process.on("message", (message: RecogniserMessage) => {
    if (message.type === "begin") decoder.startUtterance(message.voice, message.grammar);
    if (message.type === "feed") decoder.addSamples(message.samples);
    if (message.type === "end") process.send?.(decoder.finishUtterance());
  });
}

main();
