import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { promiseDelay } from "../../foundation/tasks/promiseDelay";
import { type ContextSnapshot, getContextSnapshot, includesText } from "./contextSnapshot";
import { keyboardInputService } from "./keyboardInputService";
import { MAX_HOST_DELAY_MS } from "./PendingChanges";

/**
 * What the host tells while an edit runs: each state of the field, in the order
 * in which they came about, also those that have passed when they are told.
 */
export class HostEventLog {
  /** Since the last restart, as far as `find` has come. */
  states: ContextSnapshot[] = [];
  readonly #coming: ContextSnapshot[] = [];
  #wake = () => {};
  /** By anyone, announced before they are made. */
  textChanges = 0;
  /** The field has lost the focus, maybe to another one. */
  isLeft = false;
  /** Somebody else has changed the text meanwhile: what is known of it may be wrong. */
  hasForeignChange = false;
  readonly #subscriptions = [
    keyboardInputService.addListener("onTextDidChange", (context) => {
      if (!includesText(context)) return;
      this.#coming.push(getContextSnapshot(context));
      this.#wake();
    }),
    keyboardInputService.addListener("onTextWillChange", () => {
      this.textChanges++;
    }),
    ...(["onKeyboardWillShow", "onKeyboardWillHide"] as const).map((name) =>
      keyboardInputService.addListener(name, () => {
        this.isLeft = true;
      }),
    ),
  ];

  /** The next state that fits, or null when the host has told all without one. */
  async waitFor(fits: (state: ContextSnapshot) => boolean): Promise<ContextSnapshot | null> {
    const begin = performance.now();
    let isAllTold = false;
    const wait = async () => {
      await keyboardInputService.waitForHost(MAX_HOST_DELAY_MS);
      // A tap that came before is told first, and may have passed for the edit's own change.
      await promiseDelay(begin + keyboardInputService.hostDelayMs - performance.now());
      isAllTold = true;
      this.#wake();
    };
    fireAndForget(wait());
    for (;;) {
      for (let state = this.#coming.shift(); state; state = this.#coming.shift()) {
        this.states.push(state);
        if (fits(state)) return state;
      }
      if (isAllTold) return null;
      await new Promise<void>((resolve) => {
        this.#wake = resolve;
      });
    }
  }

  /** Forgets what it has seen so far. */
  restart(): void {
    this.states = [];
    this.#coming.length = 0;
    this.textChanges = 0;
  }

  end(): void {
    for (const subscription of this.#subscriptions) subscription.remove();
  }
}
