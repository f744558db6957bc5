import { inputMethodEngineService } from "../../../../keyboard-engine/composition/inputMethodEngineService";
import { HostCaret } from "../../../../keyboard-engine/host/HostCaret";
import { enqueueTyping } from "../enqueueTyping";

/** The finger moves the caret by one character or line for each of these distances, in points. */
const DISTANCE_PER_CHARACTER = 5;
const DISTANCE_PER_LINE = 10;
/** Estimated length of a line, because the host app doesn't report where it breaks lines. */
const CHARACTERS_PER_LINE = 40;
/**
 * Minimum time between two moves to another line. Without it, a fast finger would skip the line
 * that the user is looking for.
 */
const MIN_LINE_INTERVAL_MS = 50;

/**
 * Moves the caret with a finger. When the finger lifts, moves that are still pending are dropped.
 */
export function createCaretMover() {
  const caret = new HostCaret();
  /** Distance that the finger has moved since its last full step. */
  const remainingDistance = { x: 0, y: 0 };
  let isLineMoveBlocked = false;
  /**
   * Number of characters by which the caret still has to move. Negative towards the start of the
   * text.
   */
  let pendingCharacterCount = 0;
  let isMoving = false;

  enqueueTyping(() => caret.readHostText());

  const takeWholeSteps = (axis: "x" | "y", stepLength: number) => {
    const stepCount = Math.trunc(remainingDistance[axis] / stepLength);
    remainingDistance[axis] -= stepCount * stepLength;
    return stepCount;
  };

  const moveCaret = () => {
    if (isMoving || pendingCharacterCount === 0) return;
    isMoving = true;
    enqueueTyping(async () => {
      const count = pendingCharacterCount;
      pendingCharacterCount = 0;
      // The host app may report late that the caret has left the word. Without this call, the next
      // letter would continue that word.
      await inputMethodEngineService.confirmComposition();
      await caret.moveBy(count).finally(() => {
        isMoving = false;
      });
      moveCaret();
    });
  };

  return {
    move(x: number, y: number): void {
      if (Math.abs(x) >= Math.abs(y)) {
        remainingDistance.x += x;
        pendingCharacterCount += takeWholeSteps("x", DISTANCE_PER_CHARACTER);
      } else {
        remainingDistance.y += y;
        const lineCount = isLineMoveBlocked ? 0 : takeWholeSteps("y", DISTANCE_PER_LINE);
        if (lineCount === 0) return;
        isLineMoveBlocked = true;
        setTimeout(() => {
          isLineMoveBlocked = false;
        }, MIN_LINE_INTERVAL_MS);
        pendingCharacterCount += Math.sign(lineCount) * CHARACTERS_PER_LINE;
      }
      moveCaret();
    },
    stop(): void {
      pendingCharacterCount = 0;
    },
  };
}
