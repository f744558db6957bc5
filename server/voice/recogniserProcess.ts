/**
 * One decoder with its model loaded. It runs in a process of its own: decoding
 * takes whole seconds of a core, and a crash of the library ends nothing else.
 */
import koffi from "koffi";
import {
  type Grammar,
  type Heard,
  type HeardWord,
  NOT_INSTALLED,
  type ToRecogniser,
} from "./recogniserMessages";

const MODEL = "/usr/share/pocketsphinx/model/en-us";

/** Larger pieces make the library write past its buffers. */
const BLOCK = 2048;

const FRAMES_PER_SECOND = 100;

/** The name that the library gives to the search with its language model. */
const FREE_SPEECH = "_default";

/** Version 5, which newer systems have, calls two functions otherwise. */
function loadLibrary() {
  try {
    return { library: koffi.load("libpocketsphinx.so.3"), add: "set", activate: "set" };
  } catch {
    return { library: koffi.load("libpocketsphinx.so.5"), add: "add", activate: "activate" };
  }
}

function openLibrary() {
  const { library, add, activate } = loadLibrary();
  return {
    setLogFile: library.func("int err_set_logfile(const char *path)"),
    parseArguments: library.func(
      "void *cmd_ln_parse_r(void *config, void *known, int count, const char **values, int strict)",
    ),
    knownArguments: library.func("void *ps_args()"),
    open: library.func("void *ps_init(void *config)"),
    setGrammar: library.func(
      `int ps_${add}_jsgf_string(void *decoder, const char *name, const char *grammar)`,
    ),
    setSearch: library.func(`int ps_${activate}_search(void *decoder, const char *name)`),
    findWord: library.func("void *ps_lookup_word(void *decoder, const char *word)"),
    start: library.func("int ps_start_utt(void *decoder)"),
    process: library.func(
      "int ps_process_raw(void *decoder, int16_t *samples, size_t count, int skip, int whole)",
    ),
    end: library.func("int ps_end_utt(void *decoder)"),
    result: library.func("const char *ps_get_hyp(void *decoder, _Out_ int32_t *score)"),
    firstPart: library.func("void *ps_seg_iter(void *decoder)"),
    nextPart: library.func("void *ps_seg_next(void *part)"),
    wordOf: library.func("const char *ps_seg_word(void *part)"),
    framesOf: library.func("void ps_seg_frames(void *part, _Out_ int *first, _Out_ int *last)"),
  };
}

class Decoder {
  readonly #library = openLibrary();
  readonly #decoder: unknown;

  constructor() {
    const library = this.#library;
    library.setLogFile("/dev/null");
    const values = ["", "-hmm", `${MODEL}/en-us`, "-lm", `${MODEL}/en-us.lm.bin`];
    // Ten times as many guesses at once hear no better, and take a quarter longer.
    values.push("-dict", `${MODEL}/cmudict-en-us.dict`, "-maxhmmpf", "3000");
    const config = library.parseArguments(null, library.knownArguments(), values.length, values, 1);
    this.#decoder = config && library.open(config);
    if (!this.#decoder) throw new Error("The recogniser's model is missing.");
    library.setGrammar(this.#decoder, "short", "#JSGF V1.0; grammar short; public <all> = yes;");
  }

  begin(voice: Int16Array, grammar?: Grammar): void {
    this.#measure(voice);
    if (grammar) {
      this.#library.setGrammar(this.#decoder, "grammar", this.#write(grammar));
      this.#library.setSearch(this.#decoder, "grammar");
    } else {
      this.#library.setSearch(this.#decoder, FREE_SPEECH);
    }
    this.#library.start(this.#decoder);
  }

  feed(samples: Int16Array): void {
    for (let from = 0; from < samples.length; from += BLOCK) {
      const block = samples.subarray(from, from + BLOCK);
      this.#library.process(this.#decoder, block, block.length, 0, 0);
    }
  }

  end(): Heard {
    const library = this.#library;
    library.end(this.#decoder);
    const score = [0];
    if (!library.result(this.#decoder, score)) return { words: [], pause: 0, score: 0 };
    const words: HeardWord[] = [];
    let frames = 0;
    for (let part = library.firstPart(this.#decoder); part; part = library.nextPart(part)) {
      const text: string = library.wordOf(part);
      const [first, last] = [[0], [0]];
      library.framesOf(part, first, last);
      // Silence, breath and noise, and the steps of a grammar.
      if (/^[<[+(]/.test(text)) {
        frames += (last[0] ?? 0) - (first[0] ?? 0) + 1;
        continue;
      }
      // Further pronunciations of a word are numbered: "to(3)".
      words.push({ text: text.replace(/\(\d+\)$/, ""), pause: frames / FRAMES_PER_SECOND });
      frames = 0;
    }
    return { words, pause: frames / FRAMES_PER_SECOND, score: score[0] ?? 0 };
  }

  /**
   * The decoder hears a voice in relation to its average. It learns that from
   * the utterances before, which may have been another's; so it gets a piece
   * of this one first, with a search that costs next to nothing.
   */
  #measure(voice: Int16Array): void {
    this.#library.setSearch(this.#decoder, "short");
    this.#library.start(this.#decoder);
    this.#library.process(this.#decoder, voice, voice.length, 1, 1);
    this.#library.end(this.#decoder);
  }

  /** One unknown word would make the library refuse the whole grammar. */
  #write(grammar: Grammar): string {
    const isKnown = (word: string) =>
      /^[<[\]()|*+]/.test(word) || this.#library.findWord(this.#decoder, word) !== null;
    const rules = Object.entries(grammar).map(([name, sentences]) => {
      const usable = sentences.filter((each) => each.split(" ").every(isKnown));
      return `${name === "all" ? "public " : ""}<${name}> = ${usable.join(" | ") || "<VOID>"};`;
    });
    return `#JSGF V1.0; grammar grammar; ${rules.join(" ")}`;
  }
}

function main(): void {
  // Whoever has started this process is gone.
  process.on("disconnect", () => process.exit());
  let decoder: Decoder;
  try {
    decoder = new Decoder();
  } catch {
    process.exit(NOT_INSTALLED);
  }
  process.on("message", (message: ToRecogniser) => {
    if (message.type === "begin") decoder.begin(message.voice, message.grammar);
    if (message.type === "feed") decoder.feed(message.samples);
    if (message.type === "end") process.send?.(decoder.end());
  });
}

main();
