import { isRecord } from "../json";
import { isAlwaysCapitalised } from "./formatSentences";

/** The text before and after the caret, where the transcript is inserted. */
export interface InsertionPoint {
  textBefore: string;
  textAfter: string;
  /**
   * Whether the text field is in the Talvoran app itself, such as the field for a new dictionary
   * word.
   */
  isTalvoranField: boolean;
}

const TALVORAN_APP_ID = "com.talvoran.mobile";

/** Matches Chinese and Japanese characters, which are written without spaces. */
const CJK_CHARACTER = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}。、！？]/u;
const NO_SPACE_AFTER = /[\s([{<'“„‘«¿¡/\\@#_–—-]$/;
const NO_SPACE_BEFORE = /^[\s.,;:!?…)\]}>'”’»/\\@_–—-]/;

const ABBREVIATION = /\b(?:e\.g|i\.e|vs|mr|mrs|ms|dr|approx)\.\s*$/i;
const SENTENCE_END = /(?:^|[.!?…。！？]|\p{Extended_Pictographic}\u{fe0f}?)[)\]"'”’»]*\s*$/u;

const LIST_MARKER = /^\s*(?:[-*•–]|\d+[.)])(?: \[[ x]\])?\s+/i;

/**
 * Adapts a transcript to the text around the caret. In the middle of a sentence, it starts with a
 * lowercase letter and has no full stop. Spaces separate it from the neighbouring words.
 */
export function fitTextToInsertionPoint(
  insertionPoint: InsertionPoint,
  text: string,
  terms: string[] = [],
): string {
  if (text === "") return "";
  const { textBefore, textAfter } = insertionPoint;
  const line = getCurrentLine(insertionPoint);
  const style = getLineStyle(insertionPoint, text, line.isListItem);
  const isSentenceStart = line.start === "" ? style.hasCapital : isAtSentenceStart(textBefore);
  const isContinued = isSentenceContinued(line.end, isSentenceStart);
  let fittedText = isSentenceStart ? text : lowercaseFirstLetter(text, terms);
  if (isContinued || !style.hasFullStop) fittedText = fittedText.replace(/\.$/, "");
  // Keep the question mark if a closing quotation mark follows.
  if (isContinued && !/^["'”’»]/.test(textAfter)) fittedText = fittedText.replace(/\?$/, "");
  return (
    getSeparator(textBefore, fittedText) +
    fittedText +
    getSeparator(textBefore + fittedText, textAfter)
  );
}

/** Returns the current line's text before and after the caret, without a list marker. */
function getCurrentLine({ textBefore, textAfter }: InsertionPoint) {
  const lineStart = textBefore.slice(textBefore.lastIndexOf("\n") + 1);
  const marker = LIST_MARKER.exec(lineStart)?.[0] ?? "";
  return {
    start: lineStart.slice(marker.length).trimStart(),
    end: textAfter.split("\n", 1)[0] ?? "",
    isListItem: marker !== "",
  };
}

/**
 * Returns whether a text in a new line starts with a capital letter and ends with a full stop. List
 * items and short lines follow the style of neighbouring lines. One or two words in Talvoran's own
 * fields get neither, because they are usually a dictionary word.
 */
function getLineStyle(insertionPoint: InsertionPoint, text: string, isListItem: boolean) {
  const wordCount = text.split(/\s+/).length;
  if (insertionPoint.isTalvoranField && wordCount <= 2)
    return { hasCapital: false, hasFullStop: false };
  const linesAbove = insertionPoint.textBefore.split("\n").slice(0, -1).reverse();
  const linesBelow = insertionPoint.textAfter.split("\n").slice(1);
  const neighbour = [...linesAbove, ...linesBelow].find(
    (line) => line.trim() !== "" && LIST_MARKER.test(line) === isListItem,
  );
  const entry = neighbour?.replace(LIST_MARKER, "") ?? "";
  if (!isListItem && (wordCount > 3 || !/[\p{L}\p{N}]\s*$/u.test(entry))) {
    return { hasCapital: true, hasFullStop: true };
  }
  return { hasCapital: !/^\p{Ll}/u.test(entry), hasFullStop: /[.!?]\s*$/.test(entry) };
}

function isAtSentenceStart(textBefore: string): boolean {
  const isQuote =
    /[“„«]$/.test(textBefore) || (textBefore.endsWith('"') && !hasClosedQuotes(textBefore));
  const textOutside = textBefore.replace(/[([{]$/, "");
  return isQuote || (SENTENCE_END.test(textOutside) && !ABBREVIATION.test(textOutside));
}

/** Returns whether the text after the caret continues the current sentence. */
function isSentenceContinued(restOfLine: string, isSentenceStart: boolean): boolean {
  if (/^[)\]]/.test(restOfLine) && !isSentenceStart) return true;
  const nextText = restOfLine.replace(/^[)\]"'”’»]+/, "").trimStart();
  if (nextText === "") return false;
  if (!/^\p{Lu}/u.test(nextText)) return !/^["“„«([\p{Extended_Pictographic}]/u.test(nextText);
  // A capital letter doesn't always start a new sentence, because "I" and names are capitalised
  // everywhere.
  return !isSentenceStart && isAlwaysCapitalised(nextText);
}

const lowercaseFirstLetter = (text: string, terms: string[]) =>
  isAlwaysCapitalised(text, terms) ? text : text.charAt(0).toLowerCase() + text.slice(1);

function getSeparator(textBefore: string, textAfter: string): string {
  if (textBefore === "" || textAfter === "") return "";
  const isJoined =
    NO_SPACE_AFTER.test(textBefore) ||
    NO_SPACE_BEFORE.test(textAfter) ||
    CJK_CHARACTER.test(textBefore.slice(-1)) ||
    CJK_CHARACTER.test(textAfter.charAt(0)) ||
    (textBefore.endsWith('"') && !hasClosedQuotes(textBefore)) ||
    (textAfter.startsWith('"') && !hasClosedQuotes(textBefore));
  return isJoined ? "" : " ";
}

/**
 * Returns whether the text has an even number of straight quotation marks. Opening and closing
 * marks are the same character, so they can only be counted.
 */
const hasClosedQuotes = (text: string) => (text.match(/"/g)?.length ?? 0) % 2 === 0;

/** Reads the insertion point from the `audio_context` that the app sends with a recording. */
export function parseInsertionPoint(audioContext: unknown): InsertionPoint {
  const readString = (...path: string[]) => {
    let value = audioContext;
    for (const key of path) value = isRecord(value) ? value[key] : undefined;
    return typeof value === "string" ? value : "";
  };
  const cursor = ["text_insertion_point", "cursor_state"];
  return {
    textBefore: readString(...cursor, "text_before_cursor"),
    textAfter: readString(...cursor, "text_after_cursor"),
    isTalvoranField: readString("active_application", "app_identifier") === TALVORAN_APP_ID,
  };
}
