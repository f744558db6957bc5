import { EventEmitter } from "../../foundation/EventEmitter";
import type { KeyboardAppEntry } from "../../foundation/native/stored/KeyboardSettings";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import type { InputMethod, InputMethodBehaviors } from "../../input-methods/InputMethod";
import { getInputMethodByView } from "../../input-methods/inputMethods";
import {
  canContainSentences,
  isPasswordField,
  PASSWORD_KEYBOARD_TYPE,
} from "../../services/voice/keyboardInputContext";
import { type ContextSnapshot, getContextSnapshot, includesText } from "../host/contextSnapshot";
import { keyboardInputService } from "../host/keyboardInputService";
import { deleteParser } from "../host/textModifierService";
import { buildMergedCandidates } from "./buildMergedCandidates";
import { ComposingTextTracker, type HostChange } from "./ComposingTextTracker";
import { EngineSession, type InputMethodEngineResult } from "./EngineSession";
import {
  EMPTY_ENGINE_STATE,
  type InputMethodCandidate,
  type InputMethodEngineState,
  useInputMethodEngineState,
} from "./inputMethodEngineState";
import { resolvePendingContext } from "./resolvePendingContext";
import { inputMethodSuggestService } from "./suggest/inputMethodSuggestService";
import { writeEngineResult } from "./writeEngineResult";

const { getState, setState } = useInputMethodEngineState;

/**
 * Applies the keys of a typing page to the host app's field. If the input method has an engine,
 * letters become composing text, and the engine suggests candidates for it. Otherwise each letter
 * is inserted directly.
 *
 * Call the key operations within an edit: `keyboardInputService.typeInFocusedField(…)`.
 */
export class InputMethodEngineService extends EventEmitter<{
  /** The composing text has become ordinary text, although no candidate was selected. */
  onCompositionCommitted: [];
  /** The server's candidates are about to be inserted between the displayed ones. */
  onCandidatesWillMove: [];
}> {
  readonly #engine = new EngineSession();
  /** Compares the composing text with what the host app reports. */
  #composingTextTracker = new ComposingTextTracker();
  /** The input method of the page that the user sees. */
  #visibleMethod: InputMethod | null = null;
  /** The input method that key presses use. It changes only after all queued key presses. */
  #activeMethod: InputMethod | null = null;
  /** The `focusId` of the field that contains the composing text. */
  #compositionFocusId = -1;
  /** Whether the host app may have turned the composing text into ordinary text. */
  #mayBePlainText = false;
  /** Whether the field may contain composing text of a keyboard process that has ended. */
  #mayHaveStaleComposingText = true;
  /**
   * Letters of the current word that were inserted without the engine. If it starts late, it
   * composes them.
   */
  #uncomposedText = "";
  /** Changes with the composition, so that late results can be recognised as stale. */
  #revision = 0;
  #pendingPageLoad: Promise<boolean> | null = null;

  // Pages and fields

  /** Call it when a typing page is displayed. Resolves to false if its engine can't be used. */
  async initialize(view: KeyboardAppEntry): Promise<boolean> {
    const method = getInputMethodByView(view);
    if (!method) {
      const name = view.type === "ime" ? `${view.locale}/${view.input_method}` : view.id;
      console.warn(`[InputMethodEngineService] unknown input method: ${name}`);
      return false;
    }
    this.#visibleMethod = method;
    const { engine } = method;
    // Until the engine has started, letters are inserted directly.
    if (engine && !(await this.#engine.start())) return false;
    if (this.#visibleMethod !== method) return false;
    const sessionOpened = keyboardInputService.edit("typing", async () => {
      await this.#closeSession();
      this.#activeMethod = method;
      if (engine) await this.#engine.open(engine.schemaId);
      return !engine || this.#engine.isOpen;
    });
    await keyboardInputService.retypeInFocusedField(() => this.#composeUncomposedText());
    return sessionOpened;
  }

  /** Composes the word that the user began to type before the engine had started. */
  async #composeUncomposedText(): Promise<void> {
    const uncomposedText = this.#uncomposedText;
    if (!uncomposedText || !this.#engine.isOpen || !(await keyboardInputService.waitForHost()))
      return;
    // Reading fails if the field has lost the focus.
    const context = await keyboardInputService.getInputContext().catch(() => null);
    if (context?.selectedText || !context?.textBeforeCursor?.endsWith(uncomposedText)) return;
    // The composing text replaces the letters in the field.
    this.#uncomposedText = "";
    this.#mayBePlainText = true;
    setState(({ composition }) => ({ composition: { ...composition, preedit: uncomposedText } }));
    await this.setInput(uncomposedText);
  }

  /** Call it when the typing page closes. The composing text becomes ordinary text. */
  async deactivate(): Promise<void> {
    this.#visibleMethod = null;
    await keyboardInputService.edit("typing", async () => {
      await this.#closeSession();
      this.#activeMethod = null;
      this.#uncomposedText = "";
    });
  }

  async #closeSession(): Promise<void> {
    await this.endComposition();
    await this.#engine.close();
  }

  /** Call it when the keyboard opens. Returns a function that unsubscribes. */
  subscribeToHost(): () => void {
    const handleFocus = () => {
      this.#mayBePlainText = true;
      fireAndForget(keyboardInputService.edit("typing", () => this.#handleFieldFocus()));
    };
    handleFocus();
    const subscriptions = [
      keyboardInputService.addListener("onKeyboardWillShow", handleFocus),
      keyboardInputService.onPasswordField(() => {
        // The user may already have typed the beginning of the password.
        inputMethodSuggestService.clearSuggestions();
        fireAndForget(keyboardInputService.edit("typing", () => this.endComposition()));
      }),
      keyboardInputService.addListener("onTextDidChange", (context) => {
        if (includesText(context))
          fireAndForget(this.#handleHostReport(getContextSnapshot(context)));
      }),
    ];
    return () => {
      for (const subscription of subscriptions) subscription.remove();
    };
  }

  async #handleFieldFocus(): Promise<void> {
    const isSameField = !(await keyboardInputService.hasLostFocus(this.#compositionFocusId));
    this.#compositionFocusId = keyboardInputService.focusId;
    if (isSameField && getState().isComposing && !this.#composingTextTracker.isTruncated) return;
    await this.endComposition();
    this.#composingTextTracker = new ComposingTextTracker();
    this.#uncomposedText = "";
    if (this.#mayHaveStaleComposingText) {
      await keyboardInputService.unmarkText().then(
        () => {
          this.#mayHaveStaleComposingText = false;
        },
        () => {},
      );
    }
  }

  /** Ends or adapts the composition if anyone but the keyboard has changed the text. */
  async #handleHostReport(snapshot: ContextSnapshot): Promise<void> {
    const reportKind = this.#composingTextTracker.checkReport(snapshot);
    if (reportKind === "expected") return;
    if (reportKind === "cleared") {
      await keyboardInputService.retypeInFocusedField(() => this.#composeRemainingInput());
      return;
    }
    const hostChange = await this.#composingTextTracker.findHostChange(snapshot);
    if (hostChange === "adjacent" && getState().isComposing) this.#mayBePlainText = true;
    if (!this.#canContinueAfter(hostChange)) await this.#endCurrentComposition();
  }

  #canContinueAfter(hostChange: HostChange | null): boolean {
    if (hostChange === null || hostChange === "adjacent") return true;
    if (hostChange === "separated") return false;
    // A candidate replaces the whole composing text, and may fit where the typed letters did not.
    return getState().isComposing && this.#behaviors.useMarkedTextForComposition === true;
  }

  /** Ends the composition, unless it has changed by the time the edit runs. */
  async #endCurrentComposition(): Promise<void> {
    const revision = this.#revision;
    await keyboardInputService.edit("typing", async () => {
      if (revision === this.#revision) await this.endComposition();
    });
  }

  /** Composes only the letters that were typed after the app had sent and cleared its text. */
  async #composeRemainingInput(): Promise<void> {
    const remainingInput = this.#composingTextTracker.takeRemainingInput();
    if (remainingInput === null) return;
    // Only these letters are in the field now.
    setState(({ composition }) => ({ composition: { ...composition, preedit: remainingInput } }));
    await this.setInput(remainingInput);
  }

  /** Turns the composing text into ordinary text, as it is. */
  async endComposition(): Promise<void> {
    const { isComposing } = getState();
    this.#revision++;
    this.#composingTextTracker.expectText("");
    this.#mayBePlainText = false;
    setState(EMPTY_ENGINE_STATE);
    if (isComposing) {
      await keyboardInputService.unmarkText().catch(() => {});
      this.emit("onCompositionCommitted");
    }
    await this.#engine.clear();
  }

  // Keys

  async processChar(character: string): Promise<void> {
    // Reads the type only if it is unknown: even an `await` without a delay lets React render
    // before the letter is inserted.
    if (keyboardInputService.fieldType === null) {
      await keyboardInputService.getInputContext().catch(() => {});
    }
    if (isPasswordField(getFieldContext())) {
      if (getState().isComposing) await this.endComposition();
      return this.commitText(character);
    }
    if (!this.#engine.isOpen) {
      const uncomposedText = this.#uncomposedText + character;
      return this.#trackDirectChange(keyboardInputService.insertText(character), uncomposedText);
    }
    const result = await this.#applyPendingResult(
      this.#engine.runOperation("processChar", character),
    );
    // If the engine has failed, the letter is inserted directly.
    if (!result) await this.commitText(character);
  }

  async processBackspace(): Promise<void> {
    const result = getState().isComposing
      ? await this.#applyPendingResult(this.#engine.runOperation("processBackspace"))
      : null;
    if (!result?.consumed) {
      const uncomposedText = this.#uncomposedText.slice(0, -1);
      await this.#trackDirectChange(keyboardInputService.deleteBackward(1), uncomposedText);
      this.#composingTextTracker = new ComposingTextTracker(
        keyboardInputService.changes.startedCount,
      );
      await this.#reopenFailedSession();
    }
  }

  async processSpace(): Promise<void> {
    const { spaceSelectsFirstCandidate, spaceSelectsWithInsertSpace } = this.#behaviors;
    const [firstCandidate] = getState().candidates;
    if (spaceSelectsFirstCandidate && firstCandidate) {
      await this.#commitCandidate(firstCandidate, spaceSelectsWithInsertSpace);
    } else if (!(await this.#commitAsTyped(spaceSelectsWithInsertSpace))) {
      await this.commitText(" ");
      await this.#reopenFailedSession();
    }
  }

  /** Opens a new session if the engine has failed, so that it can compose the next word. */
  async #reopenFailedSession(): Promise<void> {
    if (!this.#engine.isOpen) await this.#engine.clear();
  }

  async processReturn(): Promise<void> {
    const { returnCommitsPreedit, disableReturnActionAfterCommit } = this.#behaviors;
    const commitComposition = () =>
      returnCommitsPreedit ? this.#commitPreedit() : this.#commitAsTyped();
    if ((await commitComposition()) && disableReturnActionAfterCommit) return;
    await this.#trackDirectChange(keyboardInputService.performReturnAction());
  }

  /**
   * Commits the displayed preedit, for layouts with digits as keys: the engine itself would commit
   * these digits.
   */
  async #commitPreedit(): Promise<boolean> {
    const { isComposing, composition } = getState();
    if (!isComposing) return false;
    const commit = composition.preedit.replace(/\s/g, "");
    const escapeResult = this.#engine.runOperation("processEscape");
    await this.#applyPendingResult(escapeResult.then((result) => result && { ...result, commit }));
    return true;
  }

  /** Deletes the composing text. */
  async processEscape(): Promise<void> {
    await this.#applyPendingResult(this.#engine.runOperation("processEscape"));
  }

  async processKeyCode(code: number): Promise<void> {
    await this.#applyPendingResult(this.#engine.runOperation("processKeyCode", code, 0));
  }

  /** Composes another text instead of what was typed. */
  async setInput(text: string): Promise<void> {
    await this.#applyPendingResult(this.#engine.runOperation("setInput", text));
  }

  /**
   * Confirms one of the syllables in `composerSplits`. The caller passes its text, because the
   * index may have changed since the syllable was displayed: earlier key presses may still have
   * been queued.
   */
  async confirmT9Syllable(syllable: string): Promise<void> {
    const index = getState().composerSplits.split("|").indexOf(syllable);
    if (index >= 0)
      await this.#applyPendingResult(this.#engine.runOperation("confirmT9Syllable", index));
  }

  /** Commits what was typed, without selecting a candidate. */
  async confirmComposition({ enableInsertSpace = false } = {}): Promise<void> {
    await this.#commitAsTyped(enableInsertSpace && this.#behaviors.selectCandidateWithInsertSpace);
  }

  /** Inserts a text directly, without the engine. */
  commitText(text: string): Promise<void> {
    return this.#trackDirectChange(keyboardInputService.insertText(text));
  }

  /**
   * Updates the state for a change without the engine, which the caller has already started.
   * Suggestions for the next word are hidden.
   */
  async #trackDirectChange(change: Promise<void>, uncomposedText = ""): Promise<void> {
    const { isComposing, candidates } = getState();
    if (!isComposing && candidates.length > 0) this.#showFollowUps([], "");
    this.#uncomposedText = uncomposedText;
    await change;
  }

  async #commitAsTyped(shouldAddSpace = false): Promise<boolean> {
    if (!getState().isComposing) return false;
    const result = await this.#applyPendingResult(
      this.#engine.runOperation("processReturn"),
      shouldAddSpace,
    );
    if (!result && shouldAddSpace) await this.commitText(" ");
    return true;
  }

  // Candidates

  /**
   * Commits the candidate that the user has tapped. `inputAtTap` is the input for which it was
   * displayed: keys that were pressed just before the tap may have changed the input since.
   */
  async selectCandidate(
    tappedCandidate: InputMethodCandidate,
    inputAtTap = getState().input,
  ): Promise<void> {
    const { input } = getState();
    const listedCandidate = this.#findCandidate(tappedCandidate);
    if (listedCandidate) {
      await this.#commitSelectedCandidate(listedCandidate);
    } else if (input !== inputAtTap && input.startsWith(inputAtTap)) {
      await this.#selectBeforeLaterInput(tappedCandidate, input.slice(inputAtTap.length));
    } else if (input !== "" && input !== inputAtTap && inputAtTap.startsWith(input)) {
      // Backspace has shortened the input.
      await this.#commitSelectedCandidate({ ...tappedCandidate, index: undefined });
    }
    // Otherwise an earlier tap has committed a candidate, or the composition has ended.
  }

  /** Deletes the later letters, commits the candidate and types the letters again. */
  async #selectBeforeLaterInput(
    tappedCandidate: InputMethodCandidate,
    laterInput: string,
  ): Promise<void> {
    for (const _ of laterInput) await this.processBackspace();
    const listedCandidate = this.#findCandidate(tappedCandidate);
    // A candidate that is no longer listed can be inserted only if it came from the server, whose
    // suggestions may not have been loaded again. The engine always lists its own.
    const isFromEngine = tappedCandidate.index !== undefined;
    if (listedCandidate) await this.#commitSelectedCandidate(listedCandidate);
    else if (!isFromEngine) await this.#commitSelectedCandidate(tappedCandidate);
    for (const letter of laterInput) await this.processChar(letter);
  }

  #commitSelectedCandidate(candidate: InputMethodCandidate): Promise<void> {
    return this.#commitCandidate(candidate, this.#behaviors.selectCandidateWithInsertSpace);
  }

  #findCandidate(candidate: InputMethodCandidate): InputMethodCandidate | undefined {
    const { candidates } = getState();
    return candidates.includes(candidate)
      ? candidate
      : candidates.find(({ text }) => text === candidate.text);
  }

  async #commitCandidate(candidate: InputMethodCandidate, shouldAddSpace = false): Promise<void> {
    const { composition, input } = getState();
    const { text, index, followUps = [] } = candidate;
    const committedText = shouldAddSpace ? `${text} ` : text;
    if (index !== undefined) {
      const result = await this.#applyPendingResult(
        this.#engine.runOperation("selectCandidate", index),
        shouldAddSpace,
      );
      if (result?.isComposing === false) this.#showFollowUps(followUps, committedText);
      return;
    }
    // The engine doesn't know the server's candidates. They replace the part of the input that it
    // hasn't converted yet.
    const { confirmedPrefix } = resolvePendingContext(composition, input);
    const commit = confirmedPrefix + text;
    await this.#engine.clear();
    await this.#applyResult(
      { ...EMPTY_ENGINE_STATE, candidates: [], commit, consumed: true },
      shouldAddSpace,
    );
    this.#showFollowUps(followUps, committedText);
  }

  /** Displays the words that may follow the committed text, instead of candidates. */
  #showFollowUps(followUps: string[], precedingText: string): void {
    this.#revision++;
    this.#composingTextTracker.expectText(followUps.length > 0 ? precedingText : "");
    setState({ candidates: followUps.map((text) => ({ text, comment: "", source: "server" })) });
  }

  /** Loads the next page of candidates, one at a time. Resolves to false if there is none. */
  getNextCandidates(): Promise<boolean> {
    const { isComposing, isLastPage } = getState();
    if (!isComposing || isLastPage) return Promise.resolve(false);
    this.#pendingPageLoad ??= this.#loadNextPage();
    return this.#pendingPageLoad;
  }

  async #loadNextPage(): Promise<boolean> {
    const { pageNo } = getState();
    const revision = this.#revision;
    // Cleared before the state changes, since the list may request the next page at once.
    const page = await this.#engine.getCandidatePage(pageNo + 1).finally(() => {
      this.#pendingPageLoad = null;
    });
    if (!page || revision !== this.#revision) return false;
    setState(({ candidates }) => ({
      pageNo: pageNo + 1,
      isLastPage: !page.hasMore,
      candidates: [...candidates, ...page.candidates],
    }));
    return true;
  }

  // Results of the engine

  get #behaviors(): InputMethodBehaviors {
    return this.#activeMethod?.behaviors ?? {};
  }

  async #applyPendingResult(
    pendingResult: Promise<InputMethodEngineResult | null>,
    shouldAddSpace = false,
  ): Promise<InputMethodEngineResult | null> {
    const result = await pendingResult;
    // If the engine has failed, the word stays in the field as it is.
    if (result) await this.#applyResult(result, shouldAddSpace);
    else await this.endComposition();
    return result;
  }

  /** Writes the result into the field, then updates the state. */
  async #applyResult(result: InputMethodEngineResult, shouldAddSpace = false): Promise<void> {
    const previousState = getState();
    const previousPreedit = previousState.composition.preedit;
    const isWordFinished = result.commit !== "" && !result.isComposing;
    const committedText = shouldAddSpace && isWordFinished ? `${result.commit} ` : result.commit;
    if (this.#mayBePlainText) await this.#deletePreviousPreedit(previousPreedit);
    await writeEngineResult(this.#behaviors, previousPreedit, committedText, result);
    this.#updateState(previousState, result, committedText);
  }

  #updateState(
    previousState: InputMethodEngineState,
    result: InputMethodEngineResult,
    committedText: string,
  ): void {
    const { commit: _commit, consumed: _consumed, ...nextState } = result;
    const { preedit } = nextState.composition;
    const revision = ++this.#revision;
    // The server's candidates stay valid while the preedit is the same.
    const isPreeditUnchanged =
      nextState.isComposing && preedit === previousState.composition.preedit;
    const serverCandidates = isPreeditUnchanged
      ? previousState.candidates.filter(({ source }) => source === "server")
      : [];
    const candidates = buildMergedCandidates(nextState.candidates, serverCandidates);
    setState({ ...nextState, candidates });
    const { input } = getState();
    this.#composingTextTracker.expectText(preedit, input, committedText);
    if (nextState.isComposing && input && canContainSentences(getFieldContext())) {
      this.#requestSuggestions(revision);
    }
  }

  /**
   * Deletes a preedit that may be ordinary text by now: the next one would be inserted after it
   * instead of replacing it.
   */
  async #deletePreviousPreedit(preedit: string): Promise<void> {
    this.#mayBePlainText = false;
    if (!this.#behaviors.useMarkedTextForComposition) return;
    this.#composingTextTracker.expectDeletion();
    await Promise.all([
      keyboardInputService.unmarkText(),
      keyboardInputService.deleteBackward(deleteParser.parseCountFromText(preedit)),
    ]);
  }

  /** Requests the server's candidates for the input that isn't converted yet. */
  #requestSuggestions(revision: number): void {
    const { composition, input } = getState();
    const { pendingRawInput } = resolvePendingContext(composition, input);
    const { language = "", locale = "", variant = "" } = this.#activeMethod ?? {};
    const request = { input: pendingRawInput || input, language, variant: locale };
    // Cached suggestions are delivered at once, before the engine's candidates are rendered.
    let isCached = true;
    inputMethodSuggestService.getSuggestInfo(
      { ...request, input_method: variant },
      (suggestions) => {
        if (revision !== this.#revision) return;
        if (!isCached) this.emit("onCandidatesWillMove");
        const capitalizedSuggestions = suggestions.map((suggestion) => ({
          ...suggestion,
          text: matchCapitals(suggestion.text, input),
        }));
        setState(({ candidates }) => ({
          candidates: buildMergedCandidates(candidates, capitalizedSuggestions),
        }));
      },
    );
    isCached = false;
  }
}

/** A field whose type is unknown counts as a password field. */
const getFieldContext = () => ({
  keyboardType: keyboardInputService.fieldType ?? PASSWORD_KEYBOARD_TYPE,
});

/** Capitalizes a word from the server like the input. The engine does this for its own words. */
function matchCapitals(text: string, input: string): string {
  if (/^[A-Z]{2}/.test(input)) return text.toUpperCase();
  return /^[A-Z]/.test(input) ? text.charAt(0).toUpperCase() + text.slice(1) : text;
}

export const inputMethodEngineService = new InputMethodEngineService();
