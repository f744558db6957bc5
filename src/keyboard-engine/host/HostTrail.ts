import { splitGraphemes } from "unicode-segmenter/grapheme";
import { promiseDelay } from "../../foundation/tasks/promiseDelay";
import { runBeside } from "../../foundation/tasks/runBeside";
import { behindCharacter, type ContextSnapshot, getContextSnapshot } from "./contextSnapshot";
import { keyboardInputService } from "./keyboardInputService";
import { endAlike } from "./textPlace";

/** So late a host may tell of a change. */
const SLOWEST_HOST = 200;

/**
 * What the host tells while an edit runs: each state of the field, in the order
 * in which they came about, also those that have passed when they are told.
 */
export class HostTrail {
  /** Since the last restart. */
  states: ContextSnapshot[] = [];
  #next = 0;
  #wake = () => {};
  /** By anyone, announced before they are made. */
  textChanges = 0;
  /** The field has lost the focus, maybe to another one. */
  isLeft = false;
  readonly #subscriptions = [
    keyboardInputService.addListener("onTextDidChange", (context) => {
      this.states.push(getContextSnapshot(context));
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
    let isAllTold = false;
    // A tap that came before is told first, and may have passed for the edit's own change.
    const told = Promise.all([keyboardInputService.reported(), promiseDelay(SLOWEST_HOST)]);
    runBeside(
      told.then(() => {
        isAllTold = true;
        this.#wake();
      }),
    );
    for (;;) {
      for (let state = this.states[this.#next]; state; state = this.states[this.#next]) {
        this.#next++;
        if (fits(state)) return state;
      }
      if (isAllTold) return null;
      await new Promise<void>((resolve) => {
        this.#wake = resolve;
      });
    }
  }

  /** What so many presses of backspace have taken; null as long as no state found tells of it. */
  findTaken(presses: number): string | null {
    const states = this.states.slice(0, this.#next);
    for (const [index, state] of states.entries()) {
      const next = states[index + 1];
      const { textBeforeCursor, selectedText, textAfterCursor } = behindCharacter(state);
      if (selectedText || !next || next.selectedText) continue;
      const last = [...splitGraphemes(textBeforeCursor)].slice(-presses).join("");
      const left = textBeforeCursor.slice(0, textBeforeCursor.length - last.length);
      const isAt = (before: string, after: string) =>
        endAlike(before, next.textBeforeCursor) &&
        (after ? next.textAfterCursor.startsWith(after) : next.textAfterCursor === "");
      if (isAt(left, textAfterCursor)) return last;
      // A field may have taken blanks away as well that came to be its last or its first.
      const open = left.trimEnd();
      const after = textAfterCursor.trimStart();
      if (!after && isAt(open, "")) return textBeforeCursor.slice(open.length);
      if (after && !left && isAt("", after)) {
        return last + textAfterCursor.slice(0, -after.length);
      }
    }
    return null;
  }

  /** Forgets what it has seen so far. */
  restart(): void {
    this.states = [];
    this.#next = 0;
  }

  end(): void {
    for (const subscription of this.#subscriptions) subscription.remove();
  }
}
