import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { promiseDelay } from "../../foundation/tasks/promiseDelay";
import { type ContextSnapshot, getContextSnapshot, includesText } from "./contextSnapshot";
import { keyboardInputService } from "./keyboardInputService";
import { MAX_HOST_DELAY_MS } from "./PendingChanges";

/**
 * Records what the host app reports during an edit: each state of the field in order, even if
 * the field has changed again by the time of the report.
 */
export class HostEventLog {
  /** The reported states that `waitForState` has examined, the oldest first. */
  checkedStates: ContextSnapshot[] = [];
  readonly #uncheckedStates: ContextSnapshot[] = [];
  /** Lets a pending `waitForState` continue. */
  #resumeWaiting = () => {};
  /** Number of announced changes of the text, made by the keyboard or anyone else. */
  announcedChangeCount = 0;
  /** Whether the field has lost the focus since the edit began, even if the focus has returned. */
  hasLostFocus = false;
  /** Set by `placeAnchor` if anyone else has changed the text: then the edit must not go on. */
  hasForeignChange = false;
  readonly #subscriptions = [
    keyboardInputService.addListener("onTextDidChange", (context) => {
      if (!includesText(context)) return;
      this.#uncheckedStates.push(getContextSnapshot(context));
      this.#resumeWaiting();
    }),
    keyboardInputService.addListener("onTextWillChange", () => {
      this.announcedChangeCount++;
    }),
    ...(["onKeyboardWillShow", "onKeyboardWillHide"] as const).map((name) =>
      keyboardInputService.addListener(name, () => {
        this.hasLostFocus = true;
      }),
    ),
  ];

  /**
   * Resolves to the next state that matches, or to null once the host app has reported all changes.
   */
  async waitForState(
    matches: (state: ContextSnapshot) => boolean,
  ): Promise<ContextSnapshot | null> {
    let hasReportedAll = false;
    const waitForReports = async () => {
      await waitUntilHostHasReported();
      hasReportedAll = true;
      this.#resumeWaiting();
    };
    fireAndForget(waitForReports());
    for (;;) {
      const state = this.#checkNextStates(matches);
      if (state || hasReportedAll) return state;
      await new Promise<void>((resolve) => {
        this.#resumeWaiting = resolve;
      });
    }
  }

  /** Examines the new states up to the first that matches. */
  #checkNextStates(matches: (state: ContextSnapshot) => boolean): ContextSnapshot | null {
    for (let state = this.#uncheckedStates.shift(); state; state = this.#uncheckedStates.shift()) {
      this.checkedStates.push(state);
      if (matches(state)) return state;
    }
    return null;
  }

  /** Forgets the states and changes so far. `hasLostFocus` and `hasForeignChange` stay. */
  clear(): void {
    this.checkedStates = [];
    this.#uncheckedStates.length = 0;
    this.announcedChangeCount = 0;
  }

  unsubscribe(): void {
    for (const subscription of this.#subscriptions) subscription.remove();
  }
}

async function waitUntilHostHasReported(): Promise<void> {
  const startTime = performance.now();
  await keyboardInputService.waitForHost(MAX_HOST_DELAY_MS);
  // If the user has tapped just before the edit, the first report is about that tap, but counts as
  // the report of the edit's own change. So wait at least as long as this app usually needs.
  await promiseDelay(startTime + keyboardInputService.hostDelayMs - performance.now());
}
