import { promiseDelay } from "../../foundation/tasks/promiseDelay";
import { runBeside } from "../../foundation/tasks/runBeside";
import { type ContextSnapshot, getContextSnapshot, tellsText } from "./contextSnapshot";
import { SLOWEST_HOST } from "./HostReports";
import { keyboardInputService } from "./keyboardInputService";

/**
 * What the host tells while an edit runs: each state of the field, in the order
 * in which they came about, also those that have passed when they are told.
 */
export class HostTrail {
  /** Since the last restart, as far as `find` has come. */
  told: ContextSnapshot[] = [];
  readonly #coming: ContextSnapshot[] = [];
  #wake = () => {};
  /** By anyone, announced before they are made. */
  textChanges = 0;
  /** The field has lost the focus, maybe to another one. */
  isLeft = false;
  /** Somebody else has changed the text meanwhile: what is known of it may be wrong. */
  isDisturbed = false;
  readonly #subscriptions = [
    keyboardInputService.addListener("onTextDidChange", (context) => {
      if (!tellsText(context)) return;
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
  async find(fits: (state: ContextSnapshot) => boolean): Promise<ContextSnapshot | null> {
    const begin = performance.now();
    let isAllTold = false;
    const wait = async () => {
      await keyboardInputService.reported(SLOWEST_HOST);
      // A tap that came before is told first, and may have passed for the edit's own change.
      await promiseDelay(begin + keyboardInputService.pace - performance.now());
      isAllTold = true;
      this.#wake();
    };
    runBeside(wait());
    for (;;) {
      for (let state = this.#coming.shift(); state; state = this.#coming.shift()) {
        this.told.push(state);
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
    this.told = [];
    this.#coming.length = 0;
    this.textChanges = 0;
  }

  end(): void {
    for (const subscription of this.#subscriptions) subscription.remove();
  }
}
