import { isRecord } from "../json";
import { isAlwaysCapitalised } from "./formatSentences";

/** The text around the caret, where the dictated text is inserted. */
export interface InsertionPoint {
  textBefore: string;
  textAfter: string;
  /** Whether the field belongs to Talvoran, such as the one for new dictionary words. */
  isTalvoranField: boolean;
}

const TALVORAN_APP_ID = "com.talvoran.mobile";

/** Matches Chinese and Japanese characters, which are written without spaces. */
const CJK = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}。、！？]/u;
const NO_SPACE_AFTER = /[\s([{<'“„‘«¿¡/\\@#_–—-]$/;
const NO_SPACE_BEFORE = /^[\s.,;:!?…)\]}>'”’»/\\@_–—-]/;

const ABBREVIATION = /\b(?:e\.g|i\.e|vs|mr|mrs|ms|dr|approx)\.\s*$/i;
const SENTENCE_END = /(?:^|[.!?…。！？]|\p{Extended_Pictographic}\u{fe0f}?)[)\]"'”’»]*\s*$/u;

const LIST_MARKER = /^\s*(?:[-*•–]|\d+[.)])(?: \[[ x]\])?\s+/i;

/**
 * Adapts a text to the text around the caret: its first letter is a capital at the start of a
 * sentence, its full stop stays at the end of one, and spaces separate it from the words next to
 * it.
 */
export function fitToInsertionPoint(
  insertionPoint: InsertionPoint,
  text: string,
  terms: string[] = [],
): string {
  if (text === "") return "";
  const { textBefore, textAfter } = insertionPoint;
  const line = getCurrentLine(insertionPoint);
  const style = getEntryStyle(insertionPoint, text, line.isListItem);
  const isSentenceStart = line.start === "" ? style.hasCapital : startsSentence(textBefore);
  const isContinued = isSentenceContinued(line.end, isSentenceStart);
  let fittedText = isSentenceStart ? text : lowercaseFirstLetter(text, terms);
  if (isContinued || !style.hasFullStop) fittedText = fittedText.replace(/\.$/, "");
  // A question inside quotation marks keeps its question mark.
  if (isContinued && !/^["'”’»]/.test(textAfter)) fittedText = fittedText.replace(/\?$/, "");
  return (
    getSeparator(textBefore, fittedText) +
    fittedText +
    getSeparator(textBefore + fittedText, textAfter)
  );
}

/** Returns the text of the current line before and after the caret, without a list marker. */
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
 * Returns whether the text gets a capital and a full stop. List entries follow the entries next to
 * them. One or two words in Talvoran's own fields are usually a dictionary word and stay unchanged.
 */
function getEntryStyle(insertionPoint: InsertionPoint, text: string, isListItem: boolean) {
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

function startsSentence(textBefore: string): boolean {
  const isQuote =
    /[“„«]$/.test(textBefore) || (textBefore.endsWith('"') && !hasClosedQuotes(textBefore));
  const textOutside = textBefore.replace(/[([{]$/, "");
  return isQuote || (SENTENCE_END.test(textOutside) && !ABBREVIATION.test(textOutside));
}

/**
 * Returns whether the text after the caret continues the sentence instead of starting a new one.
 */
function isSentenceContinued(restOfLine: string, isSentenceStart: boolean): boolean {
  if (/^[)\]]/.test(restOfLine) && !isSentenceStart) return true;
  const nextText = restOfLine.replace(/^[)\]"'”’»]+/, "").trimStart();
  if (nextText === "") return false;
  if (!/^\p{Lu}/u.test(nextText)) return !/^["“„«([\p{Extended_Pictographic}]/u.test(nextText);
  // "I" and names are capitalised in the middle of a sentence, too.
  return !isSentenceStart && isAlwaysCapitalised(nextText);
}

const lowercaseFirstLetter = (text: string, terms: string[]) =>
  isAlwaysCapitalised(text, terms) ? text : text.charAt(0).toLowerCase() + text.slice(1);

function getSeparator(textBefore: string, textAfter: string): string {
  if (textBefore === "" || textAfter === "") return "";
  const isJoined =
    NO_SPACE_AFTER.test(textBefore) ||
    NO_SPACE_BEFORE.test(textAfter) ||
    CJK.test(textBefore.slice(-1)) ||
    CJK.test(textAfter.charAt(0)) ||
    (textBefore.endsWith('"') && !hasClosedQuotes(textBefore)) ||
    (textAfter.startsWith('"') && !hasClosedQuotes(textBefore));
  return isJoined ? "" : " ";
}

/** Opening and closing quotation marks look the same if they are straight, so they are counted. */
const hasClosedQuotes = (text: string) => (text.match(/"/g)?.length ?? 0) % 2 === 0;

/** Reads the insertion point from the context that the app sends with a recording. */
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
