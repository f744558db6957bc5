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
import {
  type ContextSnapshot,
  getContextSnapshot,
  includesFieldText,
} from "../host/contextSnapshot";
import { keyboardInputService } from "../host/keyboardInputService";
import { deleteParser } from "../host/textModifierService";
import { buildMergedCandidates } from "./buildMergedCandidates";
import { ComposingTextTracker, type HostTextChange } from "./ComposingTextTracker";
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
 * Applies the key presses of a typing page to the host app's text field. If the input method has a
 * composition engine, letters become composing text, and the engine suggests candidates for it.
 * Otherwise, each letter is inserted directly. A composition lasts from the first letter until its
 * text is committed.
 *
 * Call the methods for keys and candidates within an edit:
 * `keyboardInputService.typeInFocusedField(…)`.
 */
export class InputMethodEngineService extends EventEmitter<{
  /** Emitted when `endComposition` has committed the composing text. */
  onCompositionCommitted: [];
  /** Emitted before candidates from the server are inserted between the displayed ones. */
  onCandidatesWillMove: [];
}> {
  readonly #engine = new EngineSession();
  /** Compares the composing text with the text that the host app reports. */
  #composingTextTracker = new ComposingTextTracker();
  /** The input method of the visible typing page. */
  #visibleMethod: InputMethod | null = null;
  /**
   * The input method that processes key presses. After a page switch, it changes only when all
   * earlier key presses have been processed.
   */
  #activeMethod: InputMethod | null = null;
  /** The `focusId` of the field that contains the composing text. */
  #compositionFocusId = -1;
  /** Whether the host app may have committed the composing text. */
  #mayBePlainText = false;
  /** Whether the field may still contain composing text from a previous keyboard process. */
  #mayHaveStaleComposingText = true;
  /**
   * The letters of the current word that the user typed before the engine had started. The engine
   * composes them once it is ready.
   */
  #uncomposedText = "";
  /** Increases whenever the composition changes, so that stale results can be ignored. */
  #revision = 0;
  #pendingPageLoad: Promise<boolean> | null = null;

  // Methods for opening and closing typing pages and text fields

  /**
   * Activates the input method of a typing page. Call this when the page is displayed. Resolves to
   * false if the input method can't be used, or if another page has been displayed in the meantime.
   */
  async initialize(view: KeyboardAppEntry): Promise<boolean> {
    const method = getInputMethodByView(view);
    if (!method) {
      const name = view.type === "ime" ? `${view.locale}/${view.input_method}` : view.id;
      console.warn(`[InputMethodEngineService] unknown input method: ${name}`);
      return false;
    }
    this.#visibleMethod = method;
    const { engine } = method;
    // Until the engine has started, `processChar` inserts letters directly.
    if (engine && !(await this.#engine.startEngine())) return false;
    if (this.#visibleMethod !== method) return false;
    const sessionOpened = keyboardInputService.edit("typing", async () => {
      await this.#closeSession();
      this.#activeMethod = method;
      if (engine) await this.#engine.openWithSchema(engine.schemaId);
      return !engine || this.#engine.isOpen;
    });
    await keyboardInputService.retypeInFocusedField(() => this.#composeTextTypedBeforeStart());
    return sessionOpened;
  }

  /** Turns the letters that the user typed before the engine had started into composing text. */
  async #composeTextTypedBeforeStart(): Promise<void> {
    const uncomposedText = this.#uncomposedText;
    if (
      !uncomposedText ||
      !this.#engine.isOpen ||
      !(await keyboardInputService.waitForHostReports())
    )
      return;
    // Reading fails if the field has lost the focus.
    const context = await keyboardInputService.getInputContext().catch(() => null);
    if (context?.selectedText || !context?.textBeforeCursor?.endsWith(uncomposedText)) return;
    // Treat the typed letters as the previous preedit, so that the composing text replaces them.
    this.#uncomposedText = "";
    this.#mayBePlainText = true;
    setState(({ composition }) => ({ composition: { ...composition, preedit: uncomposedText } }));
    await this.setInput(uncomposedText);
  }

  /**
   * Commits the composing text and closes the engine session. Call this when the typing page
   * closes.
   */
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

  /**
   * Subscribes to events of the host app. Call this when the keyboard opens. Returns a function
   * that unsubscribes.
   */
  subscribeToHostEvents(): () => void {
    const handleFocus = () => {
      this.#mayBePlainText = true;
      fireAndForget(keyboardInputService.edit("typing", () => this.#handleFieldFocus()));
    };
    handleFocus();
    const subscriptions = [
      keyboardInputService.addListener("onKeyboardWillShow", handleFocus),
      keyboardInputService.onPasswordField(() => {
        // The suggestions may be for the first letters of the password, typed before the field's
        // type was known.
        inputMethodSuggestService.clearSuggestions();
        fireAndForget(keyboardInputService.edit("typing", () => this.endComposition()));
      }),
      keyboardInputService.addListener("onTextDidChange", (context) => {
        if (includesFieldText(context))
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

  /** Ends or adjusts the composition if the user or the host app has changed the text. */
  async #handleHostReport(snapshot: ContextSnapshot): Promise<void> {
    const reportKind = this.#composingTextTracker.compareWithHostReport(snapshot);
    if (reportKind === "expected") return;
    if (reportKind === "cleared") {
      await keyboardInputService.retypeInFocusedField(() => this.#composeRemainingInput());
      return;
    }
    const hostChange = await this.#composingTextTracker.findHostTextChange(snapshot);
    if (hostChange === "adjacent" && getState().isComposing) this.#mayBePlainText = true;
    if (!this.#canContinueComposition(hostChange)) await this.#endCurrentComposition();
  }

  #canContinueComposition(hostChange: HostTextChange | null): boolean {
    if (hostChange === null || hostChange === "adjacent") return true;
    if (hostChange === "separated") return false;
    // If the field is too full for the composing text, the user can still select a candidate: it
    // replaces the whole composing text and may be short enough.
    return getState().isComposing && this.#behaviors.useMarkedTextForComposition === true;
  }

  /** Ends the composition, unless another key press has changed it before this edit runs. */
  async #endCurrentComposition(): Promise<void> {
    const revision = this.#revision;
    await keyboardInputService.edit("typing", async () => {
      if (revision === this.#revision) await this.endComposition();
    });
  }

  /**
   * Restarts the composition with the letters that the user has typed since the host app cleared
   * the field, for example after sending a message.
   */
  async #composeRemainingInput(): Promise<void> {
    const remainingInput = this.#composingTextTracker.takeRemainingInput();
    if (remainingInput === null) return;
    // Only these letters of the composing text are still in the field.
    setState(({ composition }) => ({ composition: { ...composition, preedit: remainingInput } }));
    await this.setInput(remainingInput);
  }

  /** Commits the composing text unchanged. */
  async endComposition(): Promise<void> {
    const { isComposing } = getState();
    this.#revision++;
    this.#composingTextTracker.setExpectedText("");
    this.#mayBePlainText = false;
    setState(EMPTY_ENGINE_STATE);
    if (isComposing) {
      await keyboardInputService.unmarkText().catch(() => {});
      this.emit("onCompositionCommitted");
    }
    await this.#engine.clearComposition();
  }

  // Methods for key presses

  async processChar(character: string): Promise<void> {
    // Read the field only if its type is unknown. Even an `await` that resolves immediately would
    // let React render before the letter is inserted.
    if (keyboardInputService.fieldType === null) {
      await keyboardInputService.getInputContext().catch(() => {});
    }
    if (isPasswordField(getFieldContext())) {
      if (getState().isComposing) await this.endComposition();
      return this.commitText(character);
    }
    if (!this.#engine.isOpen) {
      const uncomposedText = this.#uncomposedText + character;
      return this.#trackEditWithoutEngine(
        keyboardInputService.insertText(character),
        uncomposedText,
      );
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
      await this.#trackEditWithoutEngine(keyboardInputService.deleteBackward(1), uncomposedText);
      this.#composingTextTracker = new ComposingTextTracker(
        keyboardInputService.textChangeStatus.startedCount,
      );
      await this.#reopenFailedSession();
    }
  }

  async processSpace(): Promise<void> {
    const { spaceSelectsFirstCandidate, spaceSelectsWithInsertSpace } = this.#behaviors;
    const [firstCandidate] = getState().candidates;
    if (spaceSelectsFirstCandidate && firstCandidate) {
      await this.#commitCandidate(firstCandidate, spaceSelectsWithInsertSpace);
    } else if (!(await this.#commitTypedText(spaceSelectsWithInsertSpace))) {
      await this.commitText(" ");
      await this.#reopenFailedSession();
    }
  }

  /** Opens a new session if the engine has failed, so that it can compose the next word. */
  async #reopenFailedSession(): Promise<void> {
    if (!this.#engine.isOpen) await this.#engine.clearComposition();
  }

  async processReturn(): Promise<void> {
    const { returnCommitsPreedit, disableReturnActionAfterCommit } = this.#behaviors;
    const commitComposition = () =>
      returnCommitsPreedit ? this.#commitPreedit() : this.#commitTypedText();
    if ((await commitComposition()) && disableReturnActionAfterCommit) return;
    await this.#trackEditWithoutEngine(keyboardInputService.performReturnAction());
  }

  /**
   * Commits the displayed preedit. Used for layouts with number keys, where the engine's own Return
   * operation would commit the typed digits.
   */
  async #commitPreedit(): Promise<boolean> {
    const { isComposing, composition } = getState();
    if (!isComposing) return false;
    const commit = composition.preedit.replace(/\s/g, "");
    const escapeResult = this.#engine.runOperation("processEscape");
    await this.#applyPendingResult(escapeResult.then((result) => result && { ...result, commit }));
    return true;
  }

  /** Cancels the composition and deletes the composing text. */
  async processEscape(): Promise<void> {
    await this.#applyPendingResult(this.#engine.runOperation("processEscape"));
  }

  async processKeyCode(code: number): Promise<void> {
    await this.#applyPendingResult(this.#engine.runOperation("processKeyCode", code, 0));
  }

  /** Replaces the input of the composition with `text`. */
  async setInput(text: string): Promise<void> {
    await this.#applyPendingResult(this.#engine.runOperation("setInput", text));
  }

  /**
   * Confirms one of the syllables in `composerSplits`. Takes the syllable's text instead of its
   * index, because queued key presses may have changed the list since the user tapped it.
   */
  async confirmT9Syllable(syllable: string): Promise<void> {
    const index = getState().composerSplits.split("|").indexOf(syllable);
    if (index >= 0)
      await this.#applyPendingResult(this.#engine.runOperation("confirmT9Syllable", index));
  }

  /** Commits the typed text without selecting a candidate. */
  async confirmComposition({ enableInsertSpace = false } = {}): Promise<void> {
    await this.#commitTypedText(
      enableInsertSpace && this.#behaviors.selectCandidateWithInsertSpace,
    );
  }

  /** Inserts text without the composition engine. */
  commitText(text: string): Promise<void> {
    return this.#trackEditWithoutEngine(keyboardInputService.insertText(text));
  }

  /**
   * Updates the state for a change that bypasses the engine. The caller has already started this
   * change, and passes its promise.
   */
  async #trackEditWithoutEngine(change: Promise<void>, uncomposedText = ""): Promise<void> {
    const { isComposing, candidates } = getState();
    if (!isComposing && candidates.length > 0) this.#showNextWordSuggestions([], "");
    this.#uncomposedText = uncomposedText;
    await change;
  }

  async #commitTypedText(shouldAddSpace = false): Promise<boolean> {
    if (!getState().isComposing) return false;
    const result = await this.#applyPendingResult(
      this.#engine.runOperation("processReturn"),
      shouldAddSpace,
    );
    if (!result && shouldAddSpace) await this.commitText(" ");
    return true;
  }

  // Methods for candidates

  /**
   * Commits the candidate that the user has tapped. `inputAtTap` is the input that the candidate
   * was displayed for. The current input may differ if earlier key presses were still being
   * processed.
   */
  async selectCandidate(
    tappedCandidate: InputMethodCandidate,
    inputAtTap = getState().input,
  ): Promise<void> {
    const { input } = getState();
    const listedCandidate = this.#findListedCandidate(tappedCandidate);
    if (listedCandidate) {
      await this.#commitSelectedCandidate(listedCandidate);
    } else if (input !== inputAtTap && input.startsWith(inputAtTap)) {
      await this.#selectBeforeLaterInput(tappedCandidate, input.slice(inputAtTap.length));
    } else if (input !== "" && input !== inputAtTap && inputAtTap.startsWith(input)) {
      // The user pressed backspace just before the tap. The candidate's index is outdated, so
      // commit its text.
      await this.#commitSelectedCandidate({ ...tappedCandidate, index: undefined });
    }
    // Otherwise, ignore the tap: an earlier tap has already committed a candidate, or the
    // composition has ended.
  }

  /** Deletes `laterInput`, commits the candidate, and types `laterInput` again after it. */
  async #selectBeforeLaterInput(
    tappedCandidate: InputMethodCandidate,
    laterInput: string,
  ): Promise<void> {
    for (const _ of laterInput) await this.processBackspace();
    const listedCandidate = this.#findListedCandidate(tappedCandidate);
    // Commit a candidate from the server even if it isn't listed, because the server's suggestions
    // may still be loading.
    const isFromEngine = tappedCandidate.index !== undefined;
    if (listedCandidate) await this.#commitSelectedCandidate(listedCandidate);
    else if (!isFromEngine) await this.#commitSelectedCandidate(tappedCandidate);
    for (const letter of laterInput) await this.processChar(letter);
  }

  #commitSelectedCandidate(candidate: InputMethodCandidate): Promise<void> {
    return this.#commitCandidate(candidate, this.#behaviors.selectCandidateWithInsertSpace);
  }

  #findListedCandidate(candidate: InputMethodCandidate): InputMethodCandidate | undefined {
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
      if (result?.isComposing === false) this.#showNextWordSuggestions(followUps, committedText);
      return;
    }
    // The engine can't commit a candidate from the server. Commit the text that the engine has
    // already converted, then the candidate in place of the remaining input.
    const { confirmedPrefix } = resolvePendingContext(composition, input);
    const commit = confirmedPrefix + text;
    await this.#engine.clearComposition();
    await this.#applyResult(
      { ...EMPTY_ENGINE_STATE, candidates: [], commit, consumed: true },
      shouldAddSpace,
    );
    this.#showNextWordSuggestions(followUps, committedText);
  }

  /** Displays suggestions for the next word. `precedingText` is the committed text before them. */
  #showNextWordSuggestions(followUps: string[], precedingText: string): void {
    this.#revision++;
    this.#composingTextTracker.setExpectedText(followUps.length > 0 ? precedingText : "");
    setState({ candidates: followUps.map((text) => ({ text, comment: "", source: "server" })) });
  }

  /**
   * Loads the next page of candidates. Simultaneous calls share one request. Resolves to false if
   * no candidates were added, for example because there are no more pages.
   */
  getNextCandidates(): Promise<boolean> {
    const { isComposing, isLastPage } = getState();
    if (!isComposing || isLastPage) return Promise.resolve(false);
    this.#pendingPageLoad ??= this.#loadNextCandidatePage();
    return this.#pendingPageLoad;
  }

  async #loadNextCandidatePage(): Promise<boolean> {
    const { pageNo } = getState();
    const revision = this.#revision;
    // Reset `#pendingPageLoad` before updating the state, because the update may make the list
    // request another page immediately.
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

  // Methods that apply the engine's results

  get #behaviors(): InputMethodBehaviors {
    return this.#activeMethod?.behaviors ?? {};
  }

  async #applyPendingResult(
    pendingResult: Promise<InputMethodEngineResult | null>,
    shouldAddSpace = false,
  ): Promise<InputMethodEngineResult | null> {
    const result = await pendingResult;
    // If the engine has failed, commit the composing text unchanged.
    if (result) await this.#applyResult(result, shouldAddSpace);
    else await this.endComposition();
    return result;
  }

  /** Writes the engine's result into the host app's text field, then updates the state. */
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
    // Keep the server's candidates as long as the preedit is unchanged.
    const isPreeditUnchanged =
      nextState.isComposing && preedit === previousState.composition.preedit;
    const serverCandidates = isPreeditUnchanged
      ? previousState.candidates.filter(({ source }) => source === "server")
      : [];
    const candidates = buildMergedCandidates(nextState.candidates, serverCandidates);
    setState({ ...nextState, candidates });
    const { input } = getState();
    this.#composingTextTracker.setExpectedText(preedit, input, committedText);
    if (nextState.isComposing && input && canContainSentences(getFieldContext())) {
      this.#requestSuggestions(revision);
    }
  }

  /**
   * Deletes the previous preedit, because the host app may have committed it. The new preedit would
   * then be inserted after it instead of replacing it.
   */
  async #deletePreviousPreedit(preedit: string): Promise<void> {
    this.#mayBePlainText = false;
    if (!this.#behaviors.useMarkedTextForComposition) return;
    this.#composingTextTracker.addExpectedDeletion();
    await Promise.all([
      keyboardInputService.unmarkText(),
      keyboardInputService.deleteBackward(deleteParser.parseCountFromText(preedit)),
    ]);
  }

  /**
   * Requests suggestions from the server for the part of the input that the engine hasn't converted
   * yet.
   */
  #requestSuggestions(revision: number): void {
    const { composition, input } = getState();
    const { pendingRawInput } = resolvePendingContext(composition, input);
    const { language = "", locale = "", variant = "" } = this.#activeMethod ?? {};
    const request = { input: pendingRawInput || input, language, variant: locale };
    // Cached suggestions arrive synchronously, before the engine's candidates are rendered. So only
    // suggestions that arrive later move displayed candidates.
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

/**
 * Returns the type of the focused field. While the type is unknown, treats it as a password field.
 */
const getFieldContext = () => ({
  keyboardType: keyboardInputService.fieldType ?? PASSWORD_KEYBOARD_TYPE,
});

/**
 * Capitalizes a word from the server to match the typed letters. The engine's own candidates
 * already match.
 */
function matchCapitals(text: string, input: string): string {
  if (/^[A-Z]{2}/.test(input)) return text.toUpperCase();
  return /^[A-Z]/.test(input) ? text.charAt(0).toUpperCase() + text.slice(1) : text;
}

export const inputMethodEngineService = new InputMethodEngineService();
