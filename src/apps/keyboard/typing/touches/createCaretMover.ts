import { inputMethodEngineService } from "../../../../keyboard-engine/composition/inputMethodEngineService";
import { CaretWalk } from "../../../../keyboard-engine/host/CaretWalk";
import { enqueueTyping } from "../enqueueTyping";

/** So many points of travel move the caret by one character, or up or down. */
const CHARACTER = 5;
const LINE = 10;
/** Nobody knows where the host breaks its lines: this is about one. */
const LINE_LENGTH = 40;
/** A quick finger would fly past every line that it looks for. */
const JUMP_INTERVAL = 50;

/** Moves the caret as a finger moves, and no further once that has lifted. */
export function createCaretMover() {
  const caret = new CaretWalk();
  /** What has not yet made a whole step. */
  const rest = { x: 0, y: 0 };
  let isJumping = false;
  /** Characters that the finger has passed and the caret has not. */
  let ahead = 0;
  let isMoving = false;

  enqueueTyping(() => caret.look());

  const takeSteps = (axis: "x" | "y", length: number) => {
    const steps = Math.trunc(rest[axis] / length);
    rest[axis] -= steps * length;
    return steps;
  };

  const go = () => {
    if (isMoving || ahead === 0) return;
    isMoving = true;
    enqueueTyping(async () => {
      const count = ahead;
      ahead = 0;
      // A word that the caret has left is not written on, however late the host tells of it.
      await inputMethodEngineService.confirmComposition();
      await caret.move(count).finally(() => {
        isMoving = false;
      });
      go();
    });
  };

  return {
    move(x: number, y: number): void {
      if (Math.abs(x) >= Math.abs(y)) {
        rest.x += x;
        ahead += takeSteps("x", CHARACTER);
      } else {
        rest.y += y;
        const lines = isJumping ? 0 : takeSteps("y", LINE);
        if (lines === 0) return;
        isJumping = true;
        setTimeout(() => {
          isJumping = false;
        }, JUMP_INTERVAL);
        ahead += Math.sign(lines) * LINE_LENGTH;
      }
      go();
    },
    stop(): void {
      ahead = 0;
    },
  };
}
