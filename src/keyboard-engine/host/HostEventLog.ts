import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { promiseDelay } from "../../foundation/tasks/promiseDelay";
import { type ContextSnapshot, getContextSnapshot, includesFieldText } from "./contextSnapshot";
import { keyboardInputService } from "./keyboardInputService";
import { MAX_HOST_DELAY_MS } from "./PendingChanges";

/**
 * Records every state of the field that the host app reports during an edit, in order. Reports are
 * delayed, so the field may already have changed again.
 */
export class HostEventLog {
  /** The reported states that `waitForState` has already examined, oldest first. */
  checkedStates: ContextSnapshot[] = [];
  readonly #uncheckedStates: ContextSnapshot[] = [];
  /** Resumes a pending `waitForState` call. */
  #resumeWaiting = () => {};
  /** Number of "onTextWillChange" events, regardless of what changed the text. */
  announcedChangeCount = 0;
  /** Whether the field may have lost the focus since the edit began, even if only briefly. */
  hasLostFocus = false;
  /**
   * Set by `placeTextAnchor` if the user or the host app has changed the text. The edit must then
   * be aborted.
   */
  hasExternalChange = false;
  readonly #subscriptions = [
    keyboardInputService.addListener("onTextDidChange", (context) => {
      if (!includesFieldText(context)) return;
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
   * Resolves to the next reported state that matches. Resolves to null if no state matches by the
   * time the host app has reported all changes, or has taken too long to do so.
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

  /** Examines the new states until one matches. Returns that state, or null if none matches. */
  #checkNextStates(matches: (state: ContextSnapshot) => boolean): ContextSnapshot | null {
    for (let state = this.#uncheckedStates.shift(); state; state = this.#uncheckedStates.shift()) {
      this.checkedStates.push(state);
      if (matches(state)) return state;
    }
    return null;
  }

  /**
   * Deletes the recorded states and resets `announcedChangeCount`, but not `hasLostFocus` and
   * `hasExternalChange`.
   */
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
  await keyboardInputService.waitForHostReports(MAX_HOST_DELAY_MS);
  // If the user tapped just before the edit, the report of that tap is mistaken for the report of
  // the edit. Therefore, always wait as long as this host app usually needs to report a change.
  await promiseDelay(startTime + keyboardInputService.hostDelayMs - performance.now());
}
