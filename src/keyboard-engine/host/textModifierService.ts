import { splitGraphemes } from "unicode-segmenter/grapheme";
import { promiseDelay } from "../../foundation/tasks/promiseDelay";
import { CURSOR_MOVE_RULES, CursorMoverParser } from "./CursorMoverParser";
import { type ContextSnapshot, readContextSnapshot } from "./contextSnapshot";
import { keyboardInputService } from "./keyboardInputService";
import { parseReturnTypeText } from "./returnKey";

export interface TextEditOptions {
  /** Snapshot of the field to edit. If it is missing, the field is read first. */
  savedSnapshot?: ContextSnapshot;
}

/** Replaces the default insertion or deletion in host apps that need special treatment. */
export interface HostTextHandler {
  insertText?(text: string, options: TextEditOptions): Promise<void>;
  deleteText?(text: string, options: TextEditOptions): Promise<number>;
}

/**
 * After at least this many backspaces, the keyboard waits briefly, so that the host app can process
 * them.
 */
const LONG_DELETION_BACKSPACE_COUNT = 50;

export const deleteParser = new CursorMoverParser({
  emoji: [CURSOR_MOVE_RULES.RICH_TEXT_EMOJI_4, CURSOR_MOVE_RULES.RICH_TEXT_EMOJI_2],
});

/** This editor turns each line into a block, but only if the lines are inserted one by one. */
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

/**
 * Inserts and deletes transcripts and rewrites. Uses a `HostTextHandler` if the host app needs
 * special treatment.
 */
export class TextModifierService {
  async insertText(text: string, options: TextEditOptions = {}): Promise<void> {
    const handler = getHostTextHandler(options.savedSnapshot ?? (await readContextSnapshot()));
    if (handler?.insertText) return handler.insertText(text, options);
    await keyboardInputService.insertText(text);
  }

  /**
   * Deletes `text`, which must be directly before the caret and start at a character boundary.
   * Returns the number of backspaces needed.
   */
  async deleteText(text: string, options: TextEditOptions = {}): Promise<number> {
    const snapshot = options.savedSnapshot ?? (await readContextSnapshot());
    const handler = getHostTextHandler(snapshot);
    if (handler?.deleteText) return handler.deleteText(text, options);

    const count = deleteParser.parseCountFromText(text);
    await keyboardInputService.deleteBackward(count);
    if (count >= LONG_DELETION_BACKSPACE_COUNT) await promiseDelay(100);
    return count;
  }
}

/**
 * Returns the suffix of `textBefore` that merges with the start of `text` into one grapheme
 * cluster, such as a letter before a combining accent. One backspace deletes both, so the caller
 * has to insert the suffix again.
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
