import { EventEmitter } from "../../foundation/EventEmitter";
import type { KeyboardAppEntry } from "../../foundation/native/stored/KeyboardSettings";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import type { InputMethod, InputMethodBehaviors } from "../../input-methods/InputMethod";
import { getInputMethodByView } from "../../input-methods/inputMethods";
import {
  isPasswordField,
  mayHoldSentences,
  PASSWORD,
} from "../../services/voice/keyboardInputContext";
import { type ContextSnapshot, getContextSnapshot, includesText } from "../host/contextSnapshot";
import { keyboardInputService } from "../host/keyboardInputService";
import { deleteParser } from "../host/textModifierService";
import { buildMergedCandidates } from "./buildMergedCandidates";
import { ComposingTextTracker } from "./ComposingTextTracker";
import { EngineSession, type InputMethodEngineResult } from "./EngineSession";
import {
  type InputMethodCandidate,
  NOTHING_COMPOSED,
  useInputMethodEngineState,
} from "./inputMethodEngineState";
import { resolvePendingContext } from "./resolvePendingContext";
import { inputMethodSuggestService } from "./suggest/inputMethodSuggestService";
import { writeResult } from "./writeResult";

const { getState, setState } = useInputMethodEngineState;

/**
 * What the keys of a typing page do to the text: they compose words where the input
 * method has an engine, else they write at once. A key's operation is part of an edit
 * of the host's field, which whoever has the touch opens.
 */
export class InputMethodEngineService extends EventEmitter<{
  /** A word in the making has become the person's text, as it stood. */
  onWordKept: [];
  /** The server's candidates are about to be inserted between the displayed ones. */
  onCandidatesWillMove: [];
}> {
  readonly #engine = new EngineSession();
  #ownText = new ComposingTextTracker();
  #methodInView: InputMethod | null = null;
  /** Of the keys whose turn it is: they may have been touched before the page turned. */
  #method: InputMethod | null = null;
  /** In which the composition stands. */
  #field = -1;
  /** An app that announces its field anew, or changes its text, may have taken the mark away. */
  #isMarkUnsure = false;
  /** A runtime that ended in the middle of a word has left it composing. */
  #hasLeftover = true;
  /** Typed since the last word, without an engine. */
  #uncomposed = "";
  /** Counts what was composed, for answers that come when it has changed. */
  #revision = 0;
  #loadingPage: Promise<boolean> | null = null;

  // Pages and fields

  /** The page that came into view; false when its keys cannot do what they should. */
  async initialize(view: KeyboardAppEntry): Promise<boolean> {
    const method = getInputMethodByView(view);
    if (!method) {
      const name = view.type === "ime" ? `${view.locale}/${view.input_method}` : view.id;
      console.warn(`[InputMethodEngineService] unknown input method: ${name}`);
      return false;
    }
    this.#methodInView = method;
    const { engine } = method;
    // Letters are written directly until then.
    if (engine && !(await this.#engine.start())) return false;
    if (this.#methodInView !== method) return false;
    const opened = keyboardInputService.edit("typing", async () => {
      await this.#close();
      this.#method = method;
      if (engine) await this.#engine.open(engine.schemaId);
      return !engine || this.#engine.isOpen;
    });
    await keyboardInputService.retype(() => this.#composeEarlier());
    return opened;
  }

  /** People type while the engine still starts: their word is composed from its beginning. */
  async #composeEarlier(): Promise<void> {
    const keys = this.#uncomposed;
    if (!keys || !this.#engine.isOpen || !(await keyboardInputService.waitForHost())) return;
    // Null when the field has gone already.
    const shown = await keyboardInputService.getInputContext().catch(() => null);
    if (shown?.selectedText || !shown?.textBeforeCursor?.endsWith(keys)) return;
    // The word takes the place of the plain letters.
    this.#uncomposed = "";
    this.#isMarkUnsure = true;
    setState(({ composition }) => ({ composition: { ...composition, preedit: keys } }));
    await this.setInput(keys);
  }

  /** The page has left the view. What was being composed there stays as it stands. */
  async leave(): Promise<void> {
    this.#methodInView = null;
    await keyboardInputService.edit("typing", async () => {
      await this.#close();
      this.#method = null;
      this.#uncomposed = "";
    });
  }

  async #close(): Promise<void> {
    await this.endComposition();
    await this.#engine.close();
  }

  /** While the keyboard shows; answers how to end it. */
  followHost(): () => void {
    const enter = () => {
      this.#isMarkUnsure = true;
      fireAndForget(keyboardInputService.edit("typing", () => this.#enterField()));
    };
    enter();
    const subscriptions = [
      keyboardInputService.addListener("onKeyboardWillShow", enter),
      keyboardInputService.onPasswordField(() => {
        // The user may have typed the beginning of the password before.
        inputMethodSuggestService.forget();
        fireAndForget(keyboardInputService.edit("typing", () => this.endComposition()));
      }),
      keyboardInputService.addListener("onTextDidChange", (context) => {
        if (includesText(context)) fireAndForget(this.#checkField(getContextSnapshot(context)));
      }),
    ];
    return () => {
      for (const subscription of subscriptions) subscription.remove();
    };
  }

  async #enterField(): Promise<void> {
    const isSame = !(await keyboardInputService.hasLostFocus(this.#field));
    this.#field = keyboardInputService.focusId;
    if (isSame && getState().isComposing && !this.#ownText.isCut) return;
    await this.endComposition();
    this.#ownText = new ComposingTextTracker();
    this.#uncomposed = "";
    if (this.#hasLeftover) {
      await keyboardInputService.unmarkText().then(
        () => {
          this.#hasLeftover = false;
        },
        () => {},
      );
    }
  }

  async #checkField(context: ContextSnapshot): Promise<void> {
    const heard = this.#ownText.checkReport(context);
    if (heard === "taken") {
      await keyboardInputService.retype(() => this.#composeRest());
      return;
    }
    const change = heard === "own" ? null : await this.#ownText.findHostChange(context);
    const { isComposing } = getState();
    this.#isMarkUnsure ||= change === "beside" && isComposing;
    // A word that is chosen for marked letters takes their place, wherever that is, and may fit.
    const isMarked = isComposing && this.#behaviors.useMarkedTextForComposition;
    const isOver = change === "parted" || (!isMarked && (change === "cut" || change === "hidden"));
    if (!isOver) return;
    const revision = this.#revision;
    await keyboardInputService.edit("typing", async () => {
      if (revision === this.#revision) await this.endComposition();
    });
  }

  /** Whoever sends a word and types on begins another one. */
  async #composeRest(): Promise<void> {
    const rest = this.#ownText.takeRest();
    if (rest === null) return;
    // Of plain letters no more than these stand there.
    setState(({ composition }) => ({ composition: { ...composition, preedit: rest } }));
    await this.setInput(rest);
  }

  /** What is composed becomes plain text. */
  async endComposition(): Promise<void> {
    const { isComposing } = getState();
    this.#revision++;
    this.#ownText.expect("");
    this.#isMarkUnsure = false;
    setState(NOTHING_COMPOSED);
    if (isComposing) {
      await keyboardInputService.unmarkText().catch(() => {});
      this.emit("onWordKept");
    }
    await this.#engine.clear();
  }

  // Keys

  async processChar(character: string): Promise<void> {
    // Only then: even an `await` without a delay lets React render before the letter is written.
    if (keyboardInputService.fieldType === null) {
      await keyboardInputService.getInputContext().catch(() => {});
    }
    if (isPasswordField(describeField())) {
      if (getState().isComposing) await this.endComposition();
      return this.commitText(character);
    }
    if (!this.#engine.isOpen) {
      const uncomposed = this.#uncomposed + character;
      return this.#writeBeside(keyboardInputService.insertText(character), uncomposed);
    }
    const result = await this.#take(this.#engine.press("processChar", character));
    // A letter is never lost, whatever has become of the engine.
    if (!result) await this.commitText(character);
  }

  async processBackspace(): Promise<void> {
    const result = getState().isComposing
      ? await this.#take(this.#engine.press("processBackspace"))
      : null;
    if (!result?.consumed) {
      const uncomposed = this.#uncomposed.slice(0, -1);
      await this.#writeBeside(keyboardInputService.deleteBackward(1), uncomposed);
      this.#ownText = new ComposingTextTracker(keyboardInputService.changes.startedCount);
      await this.#reopen();
    }
  }

  async processSpace(): Promise<void> {
    const { spaceSelectsFirstCandidate, spaceSelectsWithInsertSpace } = this.#behaviors;
    const [first] = getState().candidates;
    if (spaceSelectsFirstCandidate && first) {
      await this.#choose(first, spaceSelectsWithInsertSpace);
    } else if (!(await this.#commitAsTyped(spaceSelectsWithInsertSpace))) {
      await this.commitText(" ");
      await this.#reopen();
    }
  }

  /** An engine that has failed may compose the next word. */
  async #reopen(): Promise<void> {
    if (!this.#engine.isOpen) await this.#engine.clear();
  }

  async processReturn(): Promise<void> {
    const { returnCommitsPreedit, disableReturnActionAfterCommit } = this.#behaviors;
    const commit = () => (returnCommitsPreedit ? this.#commitAsShown() : this.#commitAsTyped());
    if ((await commit()) && disableReturnActionAfterCommit) return;
    await this.#writeBeside(keyboardInputService.performReturnAction());
  }

  /** Where an engine knows keys alone, it would commit their digits. */
  async #commitAsShown(): Promise<boolean> {
    const { isComposing, composition } = getState();
    if (!isComposing) return false;
    const commit = composition.preedit.replace(/\s/g, "");
    const ended = this.#engine.press("processEscape");
    await this.#take(ended.then((result) => result && { ...result, commit }));
    return true;
  }

  /** Takes back what is being composed. */
  async processEscape(): Promise<void> {
    await this.#take(this.#engine.press("processEscape"));
  }

  async processKeyCode(code: number): Promise<void> {
    await this.#take(this.#engine.press("processKeyCode", code, 0));
  }

  /** Another text to compose in place of what was typed. */
  async setInput(text: string): Promise<void> {
    await this.#take(this.#engine.press("setInput", text));
  }

  /** One of `composerSplits`. Keys before the tap may have brought another list, with other places. */
  async confirmT9Syllable(syllable: string): Promise<void> {
    const index = getState().composerSplits.split("|").indexOf(syllable);
    if (index >= 0) await this.#take(this.#engine.press("confirmT9Syllable", index));
  }

  /** The composition is written as it stands. */
  async confirmComposition({ enableInsertSpace = false } = {}): Promise<void> {
    await this.#commitAsTyped(enableInsertSpace && this.#behaviors.selectCandidateWithInsertSpace);
  }

  /** Writes beside whatever is being composed. */
  commitText(text: string): Promise<void> {
    return this.#writeBeside(keyboardInputService.insertText(text));
  }

  /** What was offered to follow the last word does not follow this. */
  async #writeBeside(written: Promise<void>, uncomposed = ""): Promise<void> {
    const { isComposing, candidates } = getState();
    if (!isComposing && candidates.length > 0) this.#offer([], "");
    this.#uncomposed = uncomposed;
    await written;
  }

  async #commitAsTyped(spaceAfter = false): Promise<boolean> {
    if (!getState().isComposing) return false;
    const result = await this.#take(this.#engine.press("processReturn"), spaceAfter);
    if (!result && spaceAfter) await this.commitText(" ");
    return true;
  }

  // Candidates

  /**
   * A word that was tapped while it was shown for these letters. Keys before the tap may
   * have brought another list, in which it has another place or none.
   */
  async selectCandidate(shown: InputMethodCandidate, letters = getState().input): Promise<void> {
    const { input } = getState();
    const isOffered = this.#find(shown) !== undefined;
    const later = !isOffered && input.startsWith(letters) ? input.slice(letters.length) : "";
    const isShorter = input !== "" && input !== letters && letters.startsWith(input);
    // A tap before this one has chosen already, or the letters have become plain text.
    if (!isOffered && !later && !isShorter) return;
    for (const _ of later) await this.processBackspace();
    const isKnown = later !== "" && shown.index !== undefined;
    const word = this.#find(shown) ?? (isKnown ? null : { ...shown, index: undefined });
    if (word) await this.#choose(word, this.#behaviors.selectCandidateWithInsertSpace);
    for (const letter of later) await this.processChar(letter);
  }

  #find(shown: InputMethodCandidate): InputMethodCandidate | undefined {
    const { candidates } = getState();
    return candidates.includes(shown) ? shown : candidates.find(({ text }) => text === shown.text);
  }

  async #choose(word: InputMethodCandidate, spaceAfter = false): Promise<void> {
    const { composition, input } = getState();
    const { text, index, followUps = [] } = word;
    const written = spaceAfter ? `${text} ` : text;
    if (index !== undefined) {
      const result = await this.#take(this.#engine.press("selectCandidate", index), spaceAfter);
      if (result?.isComposing === false) this.#offer(followUps, written);
      return;
    }
    // Only the server knows the word: it takes the place of what is not converted yet.
    const { confirmedPrefix } = resolvePendingContext(composition, input);
    const commit = confirmedPrefix + text;
    await this.#engine.clear();
    await this.#apply({ ...NOTHING_COMPOSED, candidates: [], commit, consumed: true }, spaceAfter);
    this.#offer(followUps, written);
  }

  /** What may come next behind this text. */
  #offer(followUps: string[], written: string): void {
    this.#revision++;
    this.#ownText.expect(followUps.length > 0 ? written : "");
    setState({ candidates: followUps.map((text) => ({ text, comment: "", source: "server" })) });
  }

  /** The next page, of which the whole keyboard loads one at a time. False when there is none. */
  getNextCandidates(): Promise<boolean> {
    const { isComposing, isLastPage } = getState();
    if (!isComposing || isLastPage) return Promise.resolve(false);
    this.#loadingPage ??= this.#loadPage();
    return this.#loadingPage;
  }

  async #loadPage(): Promise<boolean> {
    const { pageNo } = getState();
    const revision = this.#revision;
    // Done before the page shows: a list that then sees its end asks for the next one only once.
    const page = await this.#engine.getPage(pageNo + 1).finally(() => {
      this.#loadingPage = null;
    });
    if (!page || revision !== this.#revision) return false;
    setState(({ candidates }) => ({
      pageNo: pageNo + 1,
      isLastPage: !page.hasMore,
      candidates: [...candidates, ...page.candidates],
    }));
    return true;
  }

  // The engine's answers

  get #behaviors(): InputMethodBehaviors {
    return this.#method?.behaviors ?? {};
  }

  async #take(
    answer: Promise<InputMethodEngineResult | null>,
    spaceAfter = false,
  ): Promise<InputMethodEngineResult | null> {
    const result = await answer;
    // Whatever has become of the engine, the word stays as it stands.
    if (result) await this.#apply(result, spaceAfter);
    else await this.endComposition();
    return result;
  }

  async #apply(result: InputMethodEngineResult, spaceAfter = false): Promise<void> {
    const { commit: finished, consumed: _, ...next } = result;
    const { composition, candidates } = getState();
    const commit = spaceAfter && finished && !next.isComposing ? `${finished} ` : finished;
    const shown = composition.preedit;
    const { preedit } = next.composition;
    if (this.#isMarkUnsure) await this.#takeBack(shown);
    await writeResult(this.#behaviors, shown, commit, result);

    const revision = ++this.#revision;
    // The server's words still fit.
    const isSame = next.isComposing && preedit === shown;
    const known = isSame ? candidates.filter(({ source }) => source === "server") : [];
    setState({ ...next, candidates: buildMergedCandidates(next.candidates, known) });
    const { input } = getState();
    this.#ownText.expect(preedit, input, commit);
    if (next.isComposing && input && mayHoldSentences(describeField())) this.#suggest(revision);
  }

  /** Composing text that may be plain by now is taken out, so that it never stands there twice. */
  async #takeBack(shown: string): Promise<void> {
    this.#isMarkUnsure = false;
    if (!this.#behaviors.useMarkedTextForComposition) return;
    this.#ownText.expectGap();
    await Promise.all([
      keyboardInputService.unmarkText(),
      keyboardInputService.deleteBackward(deleteParser.parseCountFromText(shown)),
    ]);
  }

  /** The server may know more words for what is not converted yet. */
  #suggest(revision: number): void {
    const { composition, input } = getState();
    const { pendingRawInput } = resolvePendingContext(composition, input);
    const { language = "", locale = "", variant = "" } = this.#method ?? {};
    const request = { input: pendingRawInput || input, language, variant: locale };
    // Cached suggestions are delivered at once, before the engine's candidates are rendered.
    let isCached = true;
    inputMethodSuggestService.getSuggestInfo(
      { ...request, input_method: variant },
      (suggestions) => {
        if (revision !== this.#revision) return;
        if (!isCached) this.emit("onCandidatesWillMove");
        const words = suggestions.map((word) => ({ ...word, text: asTyped(word.text, input) }));
        setState(({ candidates }) => ({ candidates: buildMergedCandidates(candidates, words) }));
      },
    );
    isCached = false;
  }
}

/** While its type can't be read, a field counts as a password field. */
const describeField = () => ({ keyboardType: keyboardInputService.fieldType ?? PASSWORD });

/** The server knows nothing of capitals. The engine's words have theirs already. */
function asTyped(word: string, input: string): string {
  if (/^[A-Z]{2}/.test(input)) return word.toUpperCase();
  return /^[A-Z]/.test(input) ? word.charAt(0).toUpperCase() + word.slice(1) : word;
}

export const inputMethodEngineService = new InputMethodEngineService();
