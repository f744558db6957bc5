import { darwinEventBusService } from "../../../foundation/darwinEventBusService";
import { reportFailure } from "../../../foundation/errorReporting";
import { debounce } from "../../../foundation/tasks/debounce";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { fetchSuggestions, type Suggestion, type SuggestRequest } from "./fetchSuggestions";
import { SuggestionCache } from "./SuggestionCache";

type SuggestionsListener = (suggestions: Suggestion[]) => void;

/** A request is sent only after the user has paused for this long. */
const REQUEST_DELAY_MS = 250;
const MIN_INPUT_LENGTH = 2;
const MAX_INPUT_LENGTH = 10;

/**
 * Requests words from the server that match what is being composed. There is one request at a time:
 * a newer input cancels the request before it.
 */
export class InputMethodSuggestService {
  readonly #cache = new SuggestionCache();
  #isLoaded = false;
  #pendingLoad: Promise<void> | null = null;
  #abortController: AbortController | null = null;
  /**
   * Counts the calls of `clearSuggestions()`, so that requests from before such a call are dropped.
   */
  #clearCount = 0;
  readonly #debouncedRequest = debounce(
    (request: SuggestRequest, onSuggestions: SuggestionsListener) =>
      fireAndForget(this.#requestSuggestions(request, onSuggestions)),
    REQUEST_DELAY_MS,
  );

  constructor() {
    // Ignores errors: the first request for suggestions loads the cache again and reports them.
    this.#loadCache().catch(() => {});
    darwinEventBusService.addListener("onDeleteKeyboardSuggestInfo", () => this.clearSuggestions());
  }

  /**
   * Delivers cached suggestions at once. If there are none or they have expired, requests them from
   * the server and delivers them later. An empty list is not delivered.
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

  /**
   * Deletes all suggestions, also in the storage, since their keys contain what the user has typed.
   */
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
    // The abort doesn't stop a response that is already being read.
    if (!candidates || signal.aborted) return;
    this.#cache.set(createCacheKey(request), candidates);
    if (candidates.length > 0) onSuggestions(candidates);
  }
}

const createCacheKey = ({ language, variant, input_method, input }: SuggestRequest) =>
  [language, variant, input_method, input].join(":");

export const inputMethodSuggestService = new InputMethodSuggestService();
