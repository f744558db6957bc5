import { splitGraphemes } from "unicode-segmenter/grapheme";
import { promiseDelay } from "../../foundation/tasks/promiseDelay";
import { CURSOR_MOVE_RULES, CursorMoverParser } from "./CursorMoverParser";
import { type ContextSnapshot, readSnapshot } from "./contextSnapshot";
import { keyboardInputService } from "./keyboardInputService";
import { parseReturnTypeText } from "./returnKey";

export interface TextEditOptions {
  /** The field that the text is for, with what stands before the text. */
  savedSnapshot?: ContextSnapshot;
}

/** What a host needs done in another way. */
export interface HostTextHandler {
  insertText?(text: string, options: TextEditOptions): Promise<void>;
  deleteText?(text: string, options: TextEditOptions): Promise<number>;
}

/** After so many presses a host needs time to take them all in. */
const LONG_DELETION_BACKSPACE_COUNT = 50;

export const deleteParser = new CursorMoverParser({
  emoji: [CURSOR_MOVE_RULES.RICH_TEXT_EMOJI_4, CURSOR_MOVE_RULES.RICH_TEXT_EMOJI_2],
});

/** Makes a block of each line, and only while it is given one line at a time. */
export const notionEditorTextHandler: HostTextHandler = {
  async insertText(text) {
    const [firstLine = "", ...otherLines] = text.split("\n");
    await keyboardInputService.insertText(firstLine);
    for (const line of otherLines) {
      await keyboardInputService.insertText("\n");
      await promiseDelay(0);
      await keyboardInputService.insertText(line);
    }
  },
};

function getHostTextHandler({
  hostAppBundleId,
  returnType,
}: ContextSnapshot): HostTextHandler | null {
  const isMultiline = parseReturnTypeText(returnType) === "return";
  return hostAppBundleId === "notion.id" && isMultiline ? notionEditorTextHandler : null;
}

/** Writes the keyboard's own texts into the host's field and takes them out again. */
export class TextModifierService {
  async insertText(text: string, options: TextEditOptions = {}): Promise<void> {
    const handler = getHostTextHandler(options.savedSnapshot ?? (await readSnapshot()));
    if (handler?.insertText) return handler.insertText(text, options);
    await keyboardInputService.insertText(text);
  }

  /**
   * The text must stand right before the caret, and begin where a character
   * does. Gives the presses of backspace that it took.
   */
  async deleteText(text: string, options: TextEditOptions = {}): Promise<number> {
    const snapshot = options.savedSnapshot ?? (await readSnapshot());
    const handler = getHostTextHandler(snapshot);
    if (handler?.deleteText) return handler.deleteText(text, options);

    const count = deleteParser.parseCountFromText(text);
    await keyboardInputService.deleteBackward(count);
    if (count >= LONG_DELETION_BACKSPACE_COUNT) await promiseDelay(100);
    return count;
  }
}

/**
 * The end of the text before that makes one character with the beginning of
 * this one, such as a letter with the accent that follows: a press of backspace
 * takes both, so the writer's own part must be put back.
 */
export function findJoinedPrefix(textBefore: string, text: string): string {
  const lastLine = textBefore.slice(textBefore.lastIndexOf("\n") + 1);
  let start = 0;
  for (const character of splitGraphemes(lastLine + text)) {
    const end = start + character.length;
    if (end > lastLine.length) return lastLine.slice(start);
    start = end;
  }
  return "";
}

export const textModifierService = new TextModifierService();
