import { darwinEventBusService } from "../../../foundation/darwinEventBusService";
import { reportFailure } from "../../../foundation/errorReporting";
import { debounce } from "../../../foundation/tasks/debounce";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { fetchSuggestions, type Suggestion, type SuggestRequest } from "./fetchSuggestions";
import { SuggestionCache } from "./SuggestionCache";

type Deliver = (suggestions: Suggestion[]) => void;

/** The server is asked when the typing pauses. */
const PAUSE = 250;
const SHORTEST = 2;
const LONGEST = 10;

/**
 * Asks the server which words fit what is being typed. One question at a time:
 * a newer input drops the one before it.
 */
export class InputMethodSuggestService {
  readonly #cache = new SuggestionCache();
  #isLoaded = false;
  #loading: Promise<void> | null = null;
  #running: AbortController | null = null;
  /** Counts the calls of `forget()`, for requests that wait until the cache has loaded. */
  #deletions = 0;
  readonly #askSoon = debounce(
    (request: SuggestRequest, deliver: Deliver) => fireAndForget(this.#ask(request, deliver)),
    PAUSE,
  );

  constructor() {
    // Whoever asks first tries again, and reports it.
    this.#load().catch(() => {});
    darwinEventBusService.addListener("onDeleteKeyboardSuggestInfo", () => this.forget());
  }

  /** Delivers at once what was answered before, later the server's answer, or nothing. */
  getSuggestInfo(request: SuggestRequest, deliver: Deliver): void {
    if (!this.#isLoaded) {
      const deletions = this.#deletions;
      this.#load().then(
        () => {
          if (deletions === this.#deletions) this.getSuggestInfo(request, deliver);
        },
        (error) => reportFailure("InputMethodSuggest getSuggestInfo failed", error),
      );
      return;
    }
    const input = request.input.trim().toLowerCase();
    const { length } = [...input];
    if (length < SHORTEST || length > LONGEST) {
      this.cancel();
      return;
    }
    const normalized = { ...request, input };
    const cached = this.#cache.get(keyOf(normalized));
    if (cached && cached.candidates.length > 0) deliver(cached.candidates);
    if (cached && !cached.isExpired) this.cancel();
    else this.#askSoon(normalized, deliver);
  }

  cancel(): void {
    this.#askSoon.cancel();
    this.#running?.abort();
    this.#running = null;
  }

  /** Deletes the beginnings of typed words, here and in the storage. */
  forget(): void {
    this.#deletions++;
    this.cancel();
    this.#cache.clear();
  }

  #load(): Promise<void> {
    this.#loading ??= this.#cache
      .load()
      .then(() => {
        this.#isLoaded = true;
      })
      .finally(() => {
        this.#loading = null;
      });
    return this.#loading;
  }

  async #ask(request: SuggestRequest, deliver: Deliver): Promise<void> {
    this.#running?.abort();
    this.#running = new AbortController();
    const { signal } = this.#running;
    const candidates = await fetchSuggestions(request, signal);
    // A response that was already being read is not stopped by the abort.
    if (!candidates || signal.aborted) return;
    this.#cache.set(keyOf(request), candidates);
    if (candidates.length > 0) deliver(candidates);
  }
}

const keyOf = ({ language, variant, input_method, input }: SuggestRequest) =>
  [language, variant, input_method, input].join(":");

export const inputMethodSuggestService = new InputMethodSuggestService();
