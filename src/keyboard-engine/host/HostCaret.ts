import { splitGraphemes } from "unicode-segmenter/grapheme";
import { keyboardInputService } from "./keyboardInputService";

const EMOJI_PART_PATTERN = /[\ud800-\udfff]|\u200d|\ufe0f/;

/**
 * Moves the caret by grapheme clusters. Host apps count UTF-16 code units instead, and an emoji may
 * consist of several. Call the methods within an edit.
 */
export class HostCaret {
  /**
   * Known characters before and after the caret. In both arrays, the last character is next to the
   * caret.
   */
  #charactersBefore: string[] = [];
  #charactersAfter: string[] = [];
  /**
   * True if the caret hasn't moved since the last read. Reading again would return the same text.
   */
  #isJustRead = false;

  /**
   * Reads the text around the caret. Because some host apps are slow, `moveBy` reads again only
   * when the caret reaches the end of the known text.
   */
  async readHostText(): Promise<void> {
    await keyboardInputService.waitForHostReports();
    const context = await keyboardInputService.getInputContext();
    const { textBeforeCursor = "", selectedText = "", textAfterCursor = "" } = context;
    // If text is selected, the caret moves from the end of the selection.
    this.#charactersBefore = [...splitGraphemes(textBeforeCursor + selectedText)];
    this.#charactersAfter = [...splitGraphemes(textAfterCursor)].reverse();
    this.#isJustRead = true;
  }

  /** Moves the caret by `count` grapheme clusters, backward if `count` is negative. */
  async moveBy(count: number): Promise<void> {
    if (count === 0) return;
    const getCharactersAhead = () => (count < 0 ? this.#charactersBefore : this.#charactersAfter);
    if (!this.#isJustRead && getCharactersAhead().length <= Math.abs(count))
      await this.readHostText();
    const [outermost = "", ...innerCharacters] = getCharactersAhead();
    const innerCount = innerCharacters.length;
    if (innerCount > 0 && innerCount < Math.abs(count) && EMOJI_PART_PATTERN.test(outermost)) {
      // The reported text may end in the middle of this emoji. Move the caret next to the emoji
      // first, because the host app then reports all of it.
      await this.moveBy(Math.sign(count) * innerCount);
      await this.moveBy(Math.sign(count));
      return;
    }
    // In fields that report no text, such as password fields, move the caret by UTF-16 code units.
    const isTextHidden = this.#charactersBefore.length + this.#charactersAfter.length === 0;
    const offset = isTextHidden ? Math.abs(count) : this.#moveCharactersAcrossCaret(count);
    if (offset > 0) await keyboardInputService.adjustTextPosition(Math.sign(count) * offset);
  }

  #moveCharactersAcrossCaret(count: number): number {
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
