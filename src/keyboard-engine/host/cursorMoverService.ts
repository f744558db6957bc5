import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import { promiseDelay } from "../../foundation/tasks/promiseDelay";
import { isPasswordField } from "../../services/voice/keyboardInputContext";
import { type ContextSnapshot, getContextSnapshot } from "./contextSnapshot";
import { findTextEnd } from "./findTextEnd";
import { keyboardInputService } from "./keyboardInputService";

export interface ContextUpdateResult {
  /** The last reading; empty when none was made. */
  inputContext: KeyboardInputContext;
  contextSnapshot: ContextSnapshot;
  /** No visible text is left on the side to which the caret moved. */
  reachedBoundary: boolean;
}

export interface WaitOptions {
  maxChecks?: number;
  /** In milliseconds. */
  checkInterval?: number;
  /** Ends the wait when it says true. */
  customCheck?: (snapshot: ContextSnapshot) => boolean;
}

export interface MoveOptions {
  /** Has the target right behind its `textBeforeCursor`. */
  savedSnapshot?: ContextSnapshot;
}

const READINGS = 5;
/** For a report that must come: a second. */
const LATE_READINGS = 50;
const READING_INTERVAL = 20;
/** So many units beside a text tell it from the same words elsewhere. */
const NEIGHBOUR = 5;
const INVISIBLE = /[\u200b-\u200f\ufeff]/g;
const SURROGATE_PAIR = /[\ud800-\udbff][\udc00-\udfff]/g;

export function checkReachedBoundary(text: string): boolean {
  return text.replace(INVISIBLE, "") === "";
}

/**
 * Puts the caret where a text of the keyboard's own ends. The host takes only
 * relative moves, and tells late and through a window where the caret stands.
 */
export class CursorMoverService {
  /** Counts a character of two units as three, as some hosts step over it. */
  calculateAdjustedTextLength(text: string): number {
    return text.length + (text.match(SURROGATE_PAIR)?.length ?? 0);
  }

  /** Reads the host until it has caught up with an edit or a move made after the snapshot. */
  async waitForContextUpdate(
    saved: ContextSnapshot,
    direction: "left" | "right",
    { maxChecks = READINGS, checkInterval = READING_INTERVAL, customCheck }: WaitOptions = {},
  ): Promise<ContextUpdateResult> {
    const savedBefore = saved.textBeforeCursor + saved.selectedText;
    const savedAfter = saved.textAfterCursor;
    let inputContext: KeyboardInputContext = {};
    let snapshot = getContextSnapshot({
      hostAppBundleId: saved.hostAppBundleId,
      keyboardType: saved.keyboardType,
      returnType: saved.returnType,
    });
    if (saved.selectedText) await promiseDelay(50);

    let hadExtraReading = false;
    for (let reading = 0; reading < maxChecks; reading++) {
      await promiseDelay(checkInterval);
      inputContext = await keyboardInputService.getInputContext();
      snapshot = getContextSnapshot(inputContext);
      if (customCheck?.(snapshot)) break;

      const before = snapshot.textBeforeCursor + snapshot.selectedText;
      const after = snapshot.textAfterCursor;
      if (before && after) {
        if (before === savedBefore && after === savedAfter) continue;
        const onlyMoved = before + after === savedBefore + savedAfter;
        if (!onlyMoved || hadExtraReading) break;
        hadExtraReading = true;
      } else if (direction === "left" && !checkReachedBoundary(snapshot.textBeforeCursor)) {
        if (hadExtraReading) break;
        hadExtraReading = true;
      } else if (direction === "right" && !checkReachedBoundary(after)) {
        break;
      }
    }
    const side =
      direction === "left"
        ? snapshot.textBeforeCursor + snapshot.selectedText
        : snapshot.textAfterCursor;
    return { inputContext, contextSnapshot: snapshot, reachedBoundary: checkReachedBoundary(side) };
  }

  /** Whether the caret was sent right behind the target. The host may report it later. */
  async moveCursorToTextEnd(target: string, options: MoveOptions = {}): Promise<boolean> {
    return (await this.#moveBehind(target, options)) !== null;
  }

  /**
   * Puts the caret right behind the target and makes sure that the host shows it
   * there, so that a deletion takes the target and nothing else. Gives the text
   * before the target, or null when the caret could not be placed.
   */
  async placeCursorBehind(target: string, savedSnapshot: ContextSnapshot): Promise<string | null> {
    const move = await this.#moveBehind(target, { savedSnapshot });
    if (!move) return null;
    const { shown, offset, hasMoved } = move;
    // What stands around a selection, the host itself has just said.
    const around = shown.selectedText === target ? shown : savedSnapshot;
    let now = shown;
    for (let reading = 1; ; reading++) {
      if (reading > 1) await promiseDelay(READING_INTERVAL);
      now = getContextSnapshot(await keyboardInputService.getInputContext());
      const isUnchanged = isSameReport(now, shown);
      // A selection is sure to go. At the end of a text a caret may have had nowhere to go.
      const isLast = reading >= (isUnchanged && shown.selectedText ? LATE_READINGS : READINGS);
      const isLate = hasMoved && isUnchanged && !isLast;
      const textBefore = isLate ? null : findTextBefore(target, now, around);
      if (textBefore !== null) return textBefore;
      if (isLast) break;
    }
    if (offset !== 0) {
      await keyboardInputService.adjustTextPosition(-distanceMoved(offset, shown, now));
    }
    return null;
  }

  /** When the host's text does not tell where, the caret stays where the person had it. */
  async #moveBehind(target: string, { savedSnapshot }: MoveOptions) {
    try {
      const shown = getContextSnapshot(await keyboardInputService.getInputContext());
      if (isPasswordField(shown)) return null;
      const { textBeforeCursor, selectedText, fullText } = shown;
      const start = textBeforeCursor.length + selectedText.length;
      const caret = selectedText ? start - 1 : start;
      const end = findTextEnd(target, savedSnapshot, fullText, caret);
      // The first one ends the selection. They take effect in this order without waiting.
      const moves = [caret - start, (end ?? start) - caret].filter((offset) => offset !== 0);
      await Promise.all(moves.map((offset) => keyboardInputService.adjustTextPosition(offset)));
      if (end === null) return null;
      return { shown, offset: end - start, hasMoved: end !== start || selectedText !== "" };
    } catch (error) {
      console.error("[CursorMover] Move cursor failed", error);
      return null;
    }
  }
}

/** A caret stops at the ends of the text. */
function distanceMoved(offset: number, from: ContextSnapshot, to: ContextSnapshot): number {
  if (offset > 0 && !to.textAfterCursor) return Math.min(offset, from.textAfterCursor.length);
  if (offset < 0 && !to.textBeforeCursor) {
    return Math.max(offset, -(from.textBeforeCursor.length + from.selectedText.length));
  }
  return offset;
}

const isSameReport = (a: ContextSnapshot, b: ContextSnapshot) =>
  a.textBeforeCursor === b.textBeforeCursor &&
  a.selectedText === b.selectedText &&
  a.textAfterCursor === b.textAfterCursor;

/** What stands before the target, if the host shows the caret right behind it. */
function findTextBefore(
  target: string,
  { fullText, textBeforeCursor, textAfterCursor }: ContextSnapshot,
  saved: ContextSnapshot,
): string | null {
  // A host that never tells its text has nothing to prove it with.
  if (!fullText) return saved.textBeforeCursor;
  // The writer may have the same words elsewhere.
  if (!startAlike(textAfterCursor, saved.textAfterCursor)) return null;
  if (textBeforeCursor.endsWith(target)) {
    const before = textBeforeCursor.slice(0, textBeforeCursor.length - target.length);
    if (!endAlike(before, saved.textBeforeCursor)) return null;
    return saved.textBeforeCursor.endsWith(before) ? saved.textBeforeCursor : before;
  }
  // The host may show less than the whole target.
  const isWindowWithin = textBeforeCursor !== "" && target.endsWith(textBeforeCursor);
  return isWindowWithin ? saved.textBeforeCursor : null;
}

// Some hosts put a line break or an invisible mark at the end of a text, and take it away again.
const visible = (text: string) => text.replace(INVISIBLE, "").replace(/\s/g, "");
const startAlike = (a: string, b: string) =>
  visible(a).slice(0, NEIGHBOUR) === visible(b).slice(0, NEIGHBOUR);

/** As far as both reach: a long target leaves little room in the window. */
function endAlike(a: string, b: string): boolean {
  const [one, other] = [visible(a).slice(-NEIGHBOUR), visible(b).slice(-NEIGHBOUR)];
  return one.endsWith(other) || other.endsWith(one);
}

export const cursorMoverService = new CursorMoverService();
