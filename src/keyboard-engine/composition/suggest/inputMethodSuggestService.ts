import { darwinEventBusService } from "../../../foundation/darwinEventBusService";
import { reportFailure } from "../../../foundation/errorReporting";
import { debounce } from "../../../foundation/tasks/debounce";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { fetchSuggestions, type Suggestion, type SuggestRequest } from "./fetchSuggestions";
import { SuggestionCache } from "./SuggestionCache";

type SuggestionsListener = (suggestions: Suggestion[]) => void;

/** Debounce delay: a request is sent only after the user has stopped typing for this long. */
const REQUEST_DELAY_MS = 250;
const MIN_INPUT_LENGTH = 2;
const MAX_INPUT_LENGTH = 10;

/**
 * Loads suggestions for the composing text from the server. A new request cancels the previous one.
 */
export class InputMethodSuggestService {
  readonly #cache = new SuggestionCache();
  #isLoaded = false;
  #pendingLoad: Promise<void> | null = null;
  #abortController: AbortController | null = null;
  /**
   * Number of `clearSuggestions()` calls. If it changes while a request waits for the cache, the
   * request is dropped.
   */
  #clearCount = 0;
  readonly #debouncedRequest = debounce(
    (request: SuggestRequest, onSuggestions: SuggestionsListener) =>
      fireAndForget(this.#requestSuggestions(request, onSuggestions)),
    REQUEST_DELAY_MS,
  );

  constructor() {
    // Ignore errors here: the first call of `getSuggestInfo` tries again and reports them.
    this.#loadCache().catch(() => {});
    darwinEventBusService.addListener("onDeleteKeyboardSuggestInfo", () => this.clearSuggestions());
  }

  /**
   * Passes cached suggestions to `onSuggestions` immediately. If there are none or they have
   * expired, also requests new ones from the server and passes them on when they arrive. Never
   * passes an empty list.
   */
  getSuggestInfo(request: SuggestRequest, onSuggestions: SuggestionsListener): void {
    if (!this.#isLoaded) {
      const clearCount = this.#clearCount;
      this.#loadCache().then(
        () => {
          if (clearCount === this.#clearCount) this.getSuggestInfo(request, onSuggestions);
        },
        (error) => reportFailure("InputMethodSuggest getSuggestInfo failed", error),
      );
      return;
    }
    const input = request.input.trim().toLowerCase();
    const { length } = [...input];
    if (length < MIN_INPUT_LENGTH || length > MAX_INPUT_LENGTH) {
      this.cancel();
      return;
    }
    const normalized = { ...request, input };
    const cached = this.#cache.get(createCacheKey(normalized));
    if (cached && cached.candidates.length > 0) onSuggestions(cached.candidates);
    if (cached && !cached.isExpired) this.cancel();
    else this.#debouncedRequest(normalized, onSuggestions);
  }

  cancel(): void {
    this.#debouncedRequest.cancel();
    this.#abortController?.abort();
    this.#abortController = null;
  }

  /** Deletes all suggestions from memory and storage, because their keys contain typed text. */
  clearSuggestions(): void {
    this.#clearCount++;
    this.cancel();
    this.#cache.clear();
  }

  #loadCache(): Promise<void> {
    this.#pendingLoad ??= this.#cache
      .loadEntries()
      .then(() => {
        this.#isLoaded = true;
      })
      .finally(() => {
        this.#pendingLoad = null;
      });
    return this.#pendingLoad;
  }

  async #requestSuggestions(
    request: SuggestRequest,
    onSuggestions: SuggestionsListener,
  ): Promise<void> {
    this.#abortController?.abort();
    this.#abortController = new AbortController();
    const { signal } = this.#abortController;
    const candidates = await fetchSuggestions(request, signal);
    // Check the signal again, because aborting doesn't stop a response that is already being read.
    if (!candidates || signal.aborted) return;
    this.#cache.set(createCacheKey(request), candidates);
    if (candidates.length > 0) onSuggestions(candidates);
  }
}

const createCacheKey = ({ language, variant, input_method, input }: SuggestRequest) =>
  [language, variant, input_method, input].join(":");

export const inputMethodSuggestService = new InputMethodSuggestService();
