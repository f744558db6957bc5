import { inputMethodEngineService } from "../../../../keyboard-engine/composition/inputMethodEngineService";
import { HostCaret } from "../../../../keyboard-engine/host/HostCaret";
import { enqueueTyping } from "../enqueueTyping";

/** Distances in points that the finger must move to move the caret by one character or one line. */
const DISTANCE_PER_CHARACTER = 5;
const DISTANCE_PER_LINE = 10;
/** Estimated length of a line. The host app doesn't report where its lines break. */
const CHARACTERS_PER_LINE = 40;
/**
 * Minimum time between two moves to another line. Without this limit, a fast finger would overshoot
 * the line that the user is aiming for.
 */
const MIN_LINE_INTERVAL_MS = 50;

/**
 * Returns functions that move the caret with the finger. Lifting the finger drops pending moves.
 */
export function createCaretMover() {
  const caret = new HostCaret();
  /** Distance that the finger has moved since the last step of the caret. */
  const remainingDistance = { x: 0, y: 0 };
  let isLineMoveBlocked = false;
  /**
   * Number of characters that the caret still has to move. Negative values move it towards the
   * start of the text.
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
      // Commits the composing text first. The host app may report late that the caret has left the
      // word, and the next letter would then continue that word.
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
