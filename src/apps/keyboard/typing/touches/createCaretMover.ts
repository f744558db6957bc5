import { keyboardInputService } from "../../../../keyboard-engine/host/keyboardInputService";
import { typeInTurn } from "../typeInTurn";

/** So many points of travel move the caret by one character, or up or down. */
const CHARACTER = 5;
const LINE = 10;
/** Nobody knows where the host breaks its lines: this is about one. */
const LINE_LENGTH = 40;
/** A quick finger would fly past every line that it looks for. */
const JUMP_INTERVAL = 50;

/** Moves the caret as a finger moves. */
export function createCaretMover(): (x: number, y: number) => void {
  /** What has not yet made a whole step. */
  const rest = { x: 0, y: 0 };
  let isJumping = false;

  const takeSteps = (axis: "x" | "y", length: number) => {
    const steps = Math.trunc(rest[axis] / length);
    rest[axis] -= steps * length;
    return steps;
  };

  return (x, y) => {
    if (Math.abs(x) >= Math.abs(y)) {
      rest.x += x;
      const steps = takeSteps("x", CHARACTER);
      if (steps !== 0) typeInTurn(() => keyboardInputService.adjustTextPosition(steps));
      return;
    }
    rest.y += y;
    const lines = isJumping ? 0 : takeSteps("y", LINE);
    if (lines === 0) return;
    isJumping = true;
    setTimeout(() => {
      isJumping = false;
    }, JUMP_INTERVAL);
    typeInTurn(() => jump(lines < 0));
  };
}

async function jump(isUp: boolean): Promise<void> {
  await keyboardInputService.reported();
  const text = isUp
    ? await keyboardInputService.getTextBeforeCursor()
    : await keyboardInputService.getTextAfterCursor();
  const distance = Math.min(text.length || 1, LINE_LENGTH);
  await keyboardInputService.adjustTextPosition(isUp ? -distance : distance);
}
