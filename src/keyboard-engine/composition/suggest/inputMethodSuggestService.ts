import { darwinEventBusService } from "../../../foundation/darwinEventBusService";
import { reportFailure } from "../../../foundation/errorReporting";
import { debounce } from "../../../foundation/tasks/debounce";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { fetchSuggestions, type Suggestion, type SuggestRequest } from "./fetchSuggestions";
import { SuggestionCache } from "./SuggestionCache";

type SuggestionsListener = (suggestions: Suggestion[]) => void;

/** The server is asked when the typing pauses. */
const REQUEST_DELAY_MS = 250;
const MIN_INPUT_LENGTH = 2;
const MAX_INPUT_LENGTH = 10;

/**
 * Asks the server which words fit what is being typed. One question at a time:
 * a newer input drops the one before it.
 */
export class InputMethodSuggestService {
  readonly #cache = new SuggestionCache();
  #isLoaded = false;
  #pendingLoad: Promise<void> | null = null;
  #abortController: AbortController | null = null;
  /** Counts the calls of `clearSuggestions()`, for requests that wait until the cache has loaded. */
  #clearCount = 0;
  readonly #debouncedRequest = debounce(
    (request: SuggestRequest, onSuggestions: SuggestionsListener) =>
      fireAndForget(this.#requestSuggestions(request, onSuggestions)),
    REQUEST_DELAY_MS,
  );

  constructor() {
    // Whoever asks first tries again, and reports it.
    this.#loadCache().catch(() => {});
    darwinEventBusService.addListener("onDeleteKeyboardSuggestInfo", () => this.clearSuggestions());
  }

  /** Delivers at once what was answered before, later the server's answer, or nothing. */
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

  /** Deletes the beginnings of typed words, here and in the storage. */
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
    // A response that was already being read is not stopped by the abort.
    if (!candidates || signal.aborted) return;
    this.#cache.set(createCacheKey(request), candidates);
    if (candidates.length > 0) onSuggestions(candidates);
  }
}

const createCacheKey = ({ language, variant, input_method, input }: SuggestRequest) =>
  [language, variant, input_method, input].join(":");

export const inputMethodSuggestService = new InputMethodSuggestService();
