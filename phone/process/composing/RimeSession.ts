import type {
  NativeCandidate,
  NativeComposition,
  NativeKeyResult,
} from "../../../src/foundation/native/RimeEngineModule";
import { COMPOSITION_RULES, type CompositionRules, type PendingInput } from "./CompositionRules";
import {
  clearComposition,
  createSession,
  destroySession,
  getInput,
  processKey,
  type RimeCandidate,
  readCandidates,
  readContext,
  selectCandidate,
  selectSchema,
  takeCommittedText,
} from "./librime";
import {
  getConfirmedLetters,
  getSyllableChoices,
  insertSyllable,
  isRedundantSeparator,
  NINE_KEY_RULES,
  removeSeparators,
  SYLLABLE_SEPARATOR,
} from "./nineKeys";
import { getNextKanaForm } from "./schemas/kana";

type KeyResult = NativeKeyResult & { composition: NativeComposition };

const BACKSPACE_KEY_CODE = 0xff08;
const CANDIDATES_PER_PAGE = 16;
/** Matches rare Chinese characters that are missing from the fonts of most phones. */
const RARE_CHARACTER_PATTERN = /[\u{20000}-\u{3ffff}]/u;

/**
 * One composition session. The composed text consists of `#fixedText`, followed by the text that
 * librime is composing.
 *
 * `#fixedText` is usually empty. It is needed when only the end of a partly converted text can be
 * entered into librime again.
 */
export class RimeSession {
  readonly #sessionId = createSession();
  #rules: CompositionRules | null = null;
  #fixedText = "";
  /** The typed characters. librime has received one key for each of them. */
  #typedText = "";

  /** `syllables` contains all pinyin syllables that the nine-key layout can offer. */
  constructor(private readonly syllables: string[]) {}

  close(): void {
    destroySession(this.#sessionId);
  }

  /**
   * Selects a schema. Returns false if it doesn't exist, because librime itself wouldn't report an
   * error.
   */
  setSchema(id: string): boolean {
    const rules = COMPOSITION_RULES[id];
    if (!rules) return false;
    this.#resetComposition();
    selectSchema(this.#sessionId, id);
    this.#rules = rules;
    return true;
  }

  get input(): string {
    return removeSeparators(this.#typedText);
  }

  typeCharacter(character: string): KeyResult {
    if (!this.#rules?.acceptsCharacter(character, this.#isComposing)) {
      // Commit the text here instead of sending this key to librime, because librime would commit
      // its first candidate.
      return this.#commitAndReset(this.#getPreeditToCommit() + character);
    }
    if (!isRedundantSeparator(this.#typedText, character)) this.#sendKeys(character);
    return this.#createKeyResult();
  }

  backspace(): KeyResult {
    if (!this.#isComposing) return this.#createKeyResult("", false);
    if (this.#typedText === "") {
      this.#fixedText = [...this.#fixedText].slice(0, -1).join("");
      return this.#createKeyResult();
    }
    processKey(this.#sessionId, BACKSPACE_KEY_CODE, 0);
    const remainingKeys = getInput(this.#sessionId) ?? "";
    if (remainingKeys.length < this.#typedText.length) {
      this.#typedText = this.#typedText.slice(0, remainingKeys.length);
      // Also delete an invisible separator at the end, because it was added automatically with the
      // syllable before it.
      if (this.#typedText.endsWith(SYLLABLE_SEPARATOR)) return this.backspace();
    } else {
      // librime has not deleted a key but reverted the selection of a candidate. It then no longer
      // separates the syllables, so enter the keys again.
      const { chosenText, typedText } = this.#splitComposition();
      this.#replaceInput(this.#fixedText + chosenText, typedText);
    }
    return this.#createKeyResult();
  }

  commitPreedit(): KeyResult {
    return this.#commitAndReset(this.#getPreeditToCommit());
  }

  cancelComposition(): KeyResult {
    return this.#commitAndReset("");
  }

  /** Replaces the last typed kana with its next form: plain, voiced, half-voiced or small. */
  cycleKanaForm(): KeyResult {
    const { chosenText, typedText } = this.#splitComposition();
    const lastKana = typedText.slice(-1);
    const nextKana = lastKana && getNextKanaForm(lastKana);
    if (nextKana !== lastKana)
      this.#replaceInput(this.#fixedText + chosenText, typedText.slice(0, -1) + nextKana);
    return this.#createKeyResult();
  }

  /**
   * Replaces the composition with this text. librime recomposes the longest suffix that can be
   * typed in the current language, and the text before it stays fixed.
   */
  setInput(text: string): KeyResult {
    const characters = [...text];
    let typedStart = characters.length;
    while (typedStart > 0 && this.#rules?.acceptsCharacter(characters[typedStart - 1] ?? "", true))
      typedStart--;
    this.#replaceInput(
      characters.slice(0, typedStart).join(""),
      characters.slice(typedStart).join(""),
    );
    return this.#createKeyResult();
  }

  selectCandidate(index: number): KeyResult {
    const { chosenText, typedText } = this.#splitComposition();
    const preferredWords = this.#getPreferredWords(typedText);
    const word = preferredWords[index];
    if (word) return this.#commitAndReset(this.#fixedText + chosenText + word);
    selectCandidate(this.#sessionId, index - preferredWords.length);
    const committedText = takeCommittedText(this.#sessionId);
    if (committedText === "") return this.#createKeyResult();
    return this.#commitAndReset(this.#fixedText + this.#formatCandidate(committedText));
  }

  selectSyllable(index: number): KeyResult {
    const { chosenText, typedText } = this.#splitComposition();
    const syllable = getSyllableChoices(typedText, this.syllables)[index];
    if (syllable) {
      this.#replaceInput(
        this.#fixedText + chosenText,
        insertSyllable(typedText, syllable, this.syllables),
      );
    }
    return this.#createKeyResult();
  }

  getCandidates(
    offset: number,
    count: number,
  ): { candidates: NativeCandidate[]; hasMore: boolean } {
    const { candidates, hasMore } = this.#getCandidatePage(
      this.#splitComposition().typedText,
      offset,
      count,
    );
    return { candidates, hasMore };
  }

  get #isComposing(): boolean {
    return this.#fixedText !== "" || this.#typedText !== "";
  }

  #sendKeys(typedText: string): void {
    this.#typedText += typedText;
    for (const key of this.#rules?.toRimeKeys(typedText) ?? "") {
      processKey(this.#sessionId, key.charCodeAt(0), 0);
    }
  }

  #resetComposition(): void {
    clearComposition(this.#sessionId);
    this.#fixedText = "";
    this.#typedText = "";
  }

  #replaceInput(fixedText: string, typedText: string): void {
    this.#resetComposition();
    this.#fixedText = fixedText;
    this.#sendKeys(typedText);
  }

  /**
   * Splits librime's composition into the text of the selected candidates and the input that is not
   * converted yet.
   */
  #splitComposition() {
    const { preedit, pendingByteOffset, preview } = readContext(this.#sessionId);
    const preeditBytes = Buffer.from(preedit);
    const chosenText = preeditBytes.toString("utf8", 0, pendingByteOffset);
    const keys = preeditBytes.toString("utf8", pendingByteOffset);
    const length = keys.replaceAll(" ", "").length;
    const typedText = this.#typedText.slice(this.#typedText.length - length);
    return { chosenText, keys, typedText, convertedText: preview.slice(chosenText.length) };
  }

  #getPreeditToCommit(): string {
    const [firstCandidate] = readCandidates(this.#sessionId, 0, 1);
    const { chosenText, ...pendingInput } = this.#splitComposition();
    return (
      this.#fixedText +
      chosenText +
      this.#formatPreedit(pendingInput, firstCandidate)
    ).replace(/\s/g, "");
  }

  #formatPreedit(
    pendingInput: Omit<PendingInput, "comment">,
    firstCandidate?: RimeCandidate,
  ): string {
    return (
      this.#rules?.formatPreedit({ ...pendingInput, comment: firstCandidate?.comment ?? "" }) ?? ""
    );
  }

  #commitAndReset(text: string): KeyResult {
    this.#resetComposition();
    return this.#createKeyResult(text);
  }

  #formatCandidate(text: string): string {
    return this.#rules?.formatCandidate(text, this.#typedText) ?? text;
  }

  #getPreferredWords(typedText: string): string[] {
    const { getPreferredWords } = this.#rules ?? {};
    if (!typedText || !getPreferredWords) return [];
    return getPreferredWords(
      typedText,
      readCandidates(this.#sessionId, 0, 4).map(({ text }) => text),
    );
  }

  /**
   * Returns one page of candidates: first the preferred words, then librime's candidates. `found`
   * contains librime's original candidates with their comments.
   */
  #getCandidatePage(typedText: string, offset: number, count: number) {
    const preferredWords = this.#getPreferredWords(typedText);
    const preferredOnPage = preferredWords.slice(offset, offset + count);
    const maxCount = this.#rules?.hasSingleCandidate ? 1 - offset : count;
    const rimeCount = Math.max(0, Math.min(count, maxCount) - preferredOnPage.length);
    const rimeCandidates = readCandidates(
      this.#sessionId,
      Math.max(0, offset - preferredWords.length),
      rimeCount + 1,
    );
    const rimeWords = rimeCandidates
      .slice(0, rimeCount)
      .map(({ text }) => this.#formatCandidate(text));
    // Omit librime's comments, because Talvoran's keyboard doesn't display them.
    const candidates = [...preferredOnPage, ...rimeWords]
      .map((text, position) => ({ text, comment: "", index: offset + position }))
      .filter(
        ({ text, index }) =>
          index < preferredWords.length ||
          !(RARE_CHARACTER_PATTERN.test(text) || preferredWords.includes(text)),
      );
    return {
      candidates,
      hasMore: rimeCandidates.length > rimeCount && maxCount === count,
      found: rimeCandidates,
    };
  }

  #createKeyResult(commit = "", consumed = true): KeyResult {
    if (!this.#isComposing) return { ...EMPTY_RESULT, commit, consumed };
    const { chosenText, ...pendingInput } = this.#splitComposition();
    const {
      candidates,
      hasMore,
      found: rimeCandidates,
    } = this.#getCandidatePage(pendingInput.typedText, 0, CANDIDATES_PER_PAGE);
    const pendingStart = this.#fixedText.length + chosenText.length;
    const preedit =
      this.#fixedText + chosenText + this.#formatPreedit(pendingInput, rimeCandidates[0]);
    const end = preedit.length;
    return {
      commit,
      consumed,
      isComposing: true,
      input: this.input,
      composition: {
        preedit,
        cursorPosition: end,
        selectionStart: pendingStart,
        selectionEnd: this.#rules?.showsTypedText ? end : pendingStart,
      },
      candidates,
      highlightedIndex: 0,
      composerSplits: getSyllableChoices(pendingInput.typedText, this.syllables).join("|"),
      composerConfirmed:
        this.#rules === NINE_KEY_RULES ? getConfirmedLetters(pendingInput.typedText) : "",
      pageNo: 0,
      isLastPage: !hasMore,
    };
  }
}

/** The result while nothing is being composed. */
const EMPTY_RESULT: KeyResult = {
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
