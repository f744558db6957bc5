import { splitGraphemes } from "unicode-segmenter/grapheme";
import { keyboardInputService } from "./keyboardInputService";

const EMOJI_PART = /[\ud800-\udfff]|\u200d|\ufe0f/;

/**
 * Moves the caret by characters as people see them: hosts count UTF-16 units, and
 * would stop within an emoji. Its calls belong into an edit.
 */
export class CaretWalk {
  /** On either side of the caret, the nearest last. */
  #before: string[] = [];
  #after: string[] = [];
  /** What is known is all that the host shows from here. */
  #isFresh = false;

  /** Slow hosts are asked once, and again only where their window ends. */
  async look(): Promise<void> {
    await keyboardInputService.waitForHost();
    const shown = await keyboardInputService.getInputContext();
    const { textBeforeCursor = "", selectedText = "", textAfterCursor = "" } = shown;
    // From a selection the caret starts at its end.
    this.#before = [...splitGraphemes(textBeforeCursor + selectedText)];
    this.#after = [...splitGraphemes(textAfterCursor)].reverse();
    this.#isFresh = true;
  }

  /** Toward the start when negative. */
  async move(count: number): Promise<void> {
    if (count === 0) return;
    const side = () => (count < 0 ? this.#before : this.#after);
    if (!this.#isFresh && side().length <= Math.abs(count)) await this.look();
    const [outermost = "", ...others] = side();
    const whole = others.length;
    if (whole > 0 && whole < Math.abs(count) && EMOJI_PART.test(outermost)) {
      // The window may have cut it: from beside it the host shows all of it.
      await this.move(Math.sign(count) * whole);
      await this.move(Math.sign(count));
      return;
    }
    // A password does not show.
    const isHidden = this.#before.length + this.#after.length === 0;
    const distance = isHidden ? Math.abs(count) : this.#pass(count);
    if (distance > 0) await keyboardInputService.adjustTextPosition(Math.sign(count) * distance);
  }

  #pass(count: number): number {
    const [from, to] = count < 0 ? [this.#before, this.#after] : [this.#after, this.#before];
    const passed = from.splice(-Math.abs(count)).reverse();
    to.push(...passed);
    if (passed.length > 0) this.#isFresh = false;
    return passed.join("").length;
  }
}
