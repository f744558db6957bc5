import { splitGraphemes } from "unicode-segmenter/grapheme";
import { keyboardInputService } from "./keyboardInputService";

const EMOJI_PART = /[\ud800-\udfff]|\u200d|\ufe0f/;

/**
 * Moves the caret by characters as people see them: hosts count UTF-16 units, and
 * would stop within an emoji. Its calls belong into an edit.
 */
export class HostCaret {
  /** On either side of the caret, the nearest last. */
  #charactersBefore: string[] = [];
  #charactersAfter: string[] = [];
  /** What is known is all that the host shows from here. */
  #isJustRead = false;

  /** Slow hosts are asked once, and again only where their window ends. */
  async readHostText(): Promise<void> {
    await keyboardInputService.waitForHost();
    const context = await keyboardInputService.getInputContext();
    const { textBeforeCursor = "", selectedText = "", textAfterCursor = "" } = context;
    // From a selection the caret starts at its end.
    this.#charactersBefore = [...splitGraphemes(textBeforeCursor + selectedText)];
    this.#charactersAfter = [...splitGraphemes(textAfterCursor)].reverse();
    this.#isJustRead = true;
  }

  /** Toward the start when negative. */
  async moveBy(count: number): Promise<void> {
    if (count === 0) return;
    const getCharactersAhead = () => (count < 0 ? this.#charactersBefore : this.#charactersAfter);
    if (!this.#isJustRead && getCharactersAhead().length <= Math.abs(count))
      await this.readHostText();
    const [outermost = "", ...innerCharacters] = getCharactersAhead();
    const innerCount = innerCharacters.length;
    if (innerCount > 0 && innerCount < Math.abs(count) && EMOJI_PART.test(outermost)) {
      // The window may have cut it: from beside it the host shows all of it.
      await this.moveBy(Math.sign(count) * innerCount);
      await this.moveBy(Math.sign(count));
      return;
    }
    // A password does not show.
    const isTextHidden = this.#charactersBefore.length + this.#charactersAfter.length === 0;
    const offset = isTextHidden ? Math.abs(count) : this.#shiftCharacters(count);
    if (offset > 0) await keyboardInputService.adjustTextPosition(Math.sign(count) * offset);
  }

  #shiftCharacters(count: number): number {
    const [source, destination] =
      count < 0
        ? [this.#charactersBefore, this.#charactersAfter]
        : [this.#charactersAfter, this.#charactersBefore];
    const passedCharacters = source.splice(-Math.abs(count)).reverse();
    destination.push(...passedCharacters);
    if (passedCharacters.length > 0) this.#isJustRead = false;
    return passedCharacters.join("").length;
  }
}
