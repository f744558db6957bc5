import { inputMethodEngineService } from "../../../../keyboard-engine/composition/inputMethodEngineService";
import { HostCaret } from "../../../../keyboard-engine/host/HostCaret";
import { enqueueTyping } from "../enqueueTyping";

/** So many points of travel move the caret by one character, or up or down. */
const DISTANCE_PER_CHARACTER = 5;
const DISTANCE_PER_LINE = 10;
/** Nobody knows where the host breaks its lines: this is about one. */
const CHARACTERS_PER_LINE = 40;
/** A quick finger would fly past every line that it looks for. */
const MIN_LINE_INTERVAL_MS = 50;

/** Moves the caret as a finger moves, and no further once that has lifted. */
export function createCaretMover() {
  const caret = new HostCaret();
  /** What has not yet made a whole step. */
  const remainingDistance = { x: 0, y: 0 };
  let isLineMoveBlocked = false;
  /** Characters that the finger has passed and the caret has not. */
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
      // A word that the caret has left is not written on, however late the host tells of it.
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
