import type {
  NativeCandidate,
  NativeComposition,
  NativeKeyResult,
} from "../../../src/foundation/native/RimeEngineModule";
import {
  type Candidate,
  clear,
  createSession,
  destroySession,
  getInput,
  processKey,
  readCandidates,
  readContext,
  selectCandidate,
  selectSchema,
  takeCommit,
} from "./librime";
import {
  CHOSEN_DIVIDER,
  chooseSyllable,
  confirmedLetters,
  dividesNothing,
  NINE_KEYS,
  syllableChoices,
  withoutDividers,
} from "./nineKeys";
import { nextForm } from "./schemas/kana";
import { type OpenPart, WRITINGS, type Writing } from "./Writing";

type KeyResult = NativeKeyResult & { composition: NativeComposition };

const BACKSPACE = 0xff08;
const PAGE_SIZE = 16;
/** Characters that few phones can draw. */
const RARE = /[\u{20000}-\u{3ffff}]/u;

/**
 * One session: what is composed is a fixed beginning and librime's own part. The
 * beginning is empty until the rest is entered anew behind something already chosen.
 */
export class Composer {
  readonly #session = createSession();
  #writing: Writing | null = null;
  #fixed = "";
  /** What was typed, one character for each of librime's keys. */
  #typed = "";

  /** `syllables` are those of the nine keys. */
  constructor(private readonly syllables: string[]) {}

  close(): void {
    destroySession(this.#session);
  }

  /** False for a schema that this phone does not have: librime itself would say nothing. */
  setSchema(id: string): boolean {
    const writing = WRITINGS[id];
    if (!writing) return false;
    this.#reset();
    selectSchema(this.#session, id);
    this.#writing = writing;
    return true;
  }

  get input(): string {
    return withoutDividers(this.#typed);
  }

  type(character: string): KeyResult {
    if (!this.#writing?.takes(character, this.#isComposing)) {
      // librime would choose its first candidate.
      return this.#end(this.#asTyped() + character);
    }
    if (!dividesNothing(this.#typed, character)) this.#press(character);
    return this.#result();
  }

  backspace(): KeyResult {
    if (!this.#isComposing) return this.#result("", false);
    if (this.#typed === "") {
      this.#fixed = [...this.#fixed].slice(0, -1).join("");
      return this.#result();
    }
    processKey(this.#session, BACKSPACE, 0);
    const left = getInput(this.#session) ?? "";
    if (left.length < this.#typed.length) {
      this.#typed = this.#typed.slice(0, left.length);
      // It came with the syllable before it, and nobody sees it.
      if (this.#typed.endsWith(CHOSEN_DIVIDER)) return this.backspace();
    } else {
      // It has taken a choice back, and lost the syllables with it.
      const { chosen, typed } = this.#parts();
      this.#enter(this.#fixed + chosen, typed);
    }
    return this.#result();
  }

  commitAsTyped(): KeyResult {
    return this.#end(this.#asTyped());
  }

  cancel(): KeyResult {
    return this.#end("");
  }

  /** The next form of the last kana. */
  changeForm(): KeyResult {
    const { chosen, typed } = this.#parts();
    const last = typed.slice(-1);
    const next = last && nextForm(last);
    if (next !== last) this.#enter(this.#fixed + chosen, typed.slice(0, -1) + next);
    return this.#result();
  }

  /** What the language can type goes on being composed; what stands before it is fixed. */
  setInput(text: string): KeyResult {
    const characters = [...text];
    let from = characters.length;
    while (from > 0 && this.#writing?.takes(characters[from - 1] ?? "", true)) from--;
    this.#enter(characters.slice(0, from).join(""), characters.slice(from).join(""));
    return this.#result();
  }

  choose(index: number): KeyResult {
    const { chosen, typed } = this.#parts();
    const first = this.#firstWords(typed);
    const word = first[index];
    if (word) return this.#end(this.#fixed + chosen + word);
    selectCandidate(this.#session, index - first.length);
    const commit = takeCommit(this.#session);
    if (commit === "") return this.#result();
    return this.#end(this.#fixed + this.#toWord(commit));
  }

  chooseSyllable(index: number): KeyResult {
    const { chosen, typed } = this.#parts();
    const choice = syllableChoices(typed, this.syllables)[index];
    if (choice) {
      this.#enter(this.#fixed + chosen, chooseSyllable(typed, choice, this.syllables));
    }
    return this.#result();
  }

  candidates(offset: number, count: number): { candidates: NativeCandidate[]; hasMore: boolean } {
    const { candidates, hasMore } = this.#page(this.#parts().typed, offset, count);
    return { candidates, hasMore };
  }

  get #isComposing(): boolean {
    return this.#fixed !== "" || this.#typed !== "";
  }

  #press(typed: string): void {
    this.#typed += typed;
    for (const key of this.#writing?.toKeys(typed) ?? "") {
      processKey(this.#session, key.charCodeAt(0), 0);
    }
  }

  #reset(): void {
    clear(this.#session);
    this.#fixed = "";
    this.#typed = "";
  }

  #enter(fixed: string, typed: string): void {
    this.#reset();
    this.#fixed = fixed;
    this.#press(typed);
  }

  /** librime's part: what is chosen, and what is still open. */
  #parts() {
    const { preedit, openFrom, preview } = readContext(this.#session);
    const bytes = Buffer.from(preedit);
    const chosen = bytes.toString("utf8", 0, openFrom);
    const keys = bytes.toString("utf8", openFrom);
    const length = keys.replaceAll(" ", "").length;
    const typed = this.#typed.slice(this.#typed.length - length);
    return { chosen, keys, typed, converted: preview.slice(chosen.length) };
  }

  #asTyped(): string {
    const [first] = readCandidates(this.#session, 0, 1);
    const { chosen, ...open } = this.#parts();
    return (this.#fixed + chosen + this.#show(open, first)).replace(/\s/g, "");
  }

  #show(open: Omit<OpenPart, "comment">, first?: Candidate): string {
    return this.#writing?.show({ ...open, comment: first?.comment ?? "" }) ?? "";
  }

  #end(commit: string): KeyResult {
    this.#reset();
    return this.#result(commit);
  }

  #toWord(text: string): string {
    return this.#writing?.toWord(text, this.#typed) ?? text;
  }

  #firstWords(typed: string): string[] {
    const { firstWords } = this.#writing ?? {};
    if (!typed || !firstWords) return [];
    return firstWords(
      typed,
      readCandidates(this.#session, 0, 4).map(({ text }) => text),
    );
  }

  /** The language's first words, then librime's; `found` are those. */
  #page(typed: string, offset: number, count: number) {
    const first = this.#firstWords(typed);
    const own = first.slice(offset, offset + count);
    const most = this.#writing?.hasOneWord ? 1 - offset : count;
    const rest = Math.max(0, Math.min(count, most) - own.length);
    const found = readCandidates(this.#session, Math.max(0, offset - first.length), rest + 1);
    const words = found.slice(0, rest).map(({ text }) => this.#toWord(text));
    // librime's notes are for other keyboards: the mark of a sentence, the rest of a word.
    const candidates = [...own, ...words]
      .map((text, place) => ({ text, comment: "", index: offset + place }))
      .filter(
        ({ text, index }) => index < first.length || !(RARE.test(text) || first.includes(text)),
      );
    return { candidates, hasMore: found.length > rest && most === count, found };
  }

  #result(commit = "", consumed = true): KeyResult {
    if (!this.#isComposing) return { ...NOTHING, commit, consumed };
    const { chosen, ...open } = this.#parts();
    const { candidates, hasMore, found } = this.#page(open.typed, 0, PAGE_SIZE);
    const start = this.#fixed.length + chosen.length;
    const preedit = this.#fixed + chosen + this.#show(open, found[0]);
    const end = preedit.length;
    return {
      commit,
      consumed,
      isComposing: true,
      input: this.input,
      composition: {
        preedit,
        cursorPosition: end,
        selectionStart: start,
        selectionEnd: this.#writing?.showsWhatWasTyped ? end : start,
      },
      candidates,
      highlightedIndex: 0,
      composerSplits: syllableChoices(open.typed, this.syllables).join("|"),
      composerConfirmed: this.#writing === NINE_KEYS ? confirmedLetters(open.typed) : "",
      pageNo: 0,
      isLastPage: !hasMore,
    };
  }
}

/** What a session without a composition answers. */
const NOTHING: KeyResult = {
  commit: "",
  isComposing: false,
  consumed: true,
  input: "",
  composition: { preedit: "", cursorPosition: 0, selectionStart: -1, selectionEnd: -1 },
  candidates: [],
  highlightedIndex: 0,
  composerSplits: "",
  composerConfirmed: "",
  pageNo: 0,
  isLastPage: true,
};
