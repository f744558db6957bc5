import { isRecord } from "../json";
import { isAlwaysCapitalised } from "./formatSentences";

/** Where a text goes. */
export interface InsertionPoint {
  textBefore: string;
  textAfter: string;
  /** One of Talvoran's own fields, such as the dictionary's. */
  isTalvoranField: boolean;
}

const TALVORAN_APP_ID = "com.talvoran.mobile";

/** Written without blanks. */
const CJK = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}。、！？]/u;
const NO_SPACE_AFTER = /[\s([{<'“„‘«¿¡/\\@#_–—-]$/;
const NO_SPACE_BEFORE = /^[\s.,;:!?…)\]}>'”’»/\\@_–—-]/;

const ABBREVIATION = /\b(?:e\.g|i\.e|vs|mr|mrs|ms|dr|approx)\.\s*$/i;
const SENTENCE_END = /(?:^|[.!?…。！？]|\p{Extended_Pictographic}\u{fe0f}?)[)\]"'”’»]*\s*$/u;

const LIST_MARKER = /^\s*(?:[-*•–]|\d+[.)])(?: \[[ x]\])?\s+/i;

/**
 * The text as a person would write it there: a capital where a sentence begins, its
 * full stop where one ends, and a blank where it would stick to its neighbours.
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
  // A question keeps its mark inside the quotation marks.
  if (isContinued && !/^["'”’»]/.test(textAfter)) fittedText = fittedText.replace(/\?$/, "");
  return (
    getSeparator(textBefore, fittedText) +
    fittedText +
    getSeparator(textBefore + fittedText, textAfter)
  );
}

/** The line around the caret, without its list mark. */
function getCurrentLine({ textBefore, textAfter }: InsertionPoint) {
  const lineStart = textBefore.slice(textBefore.lastIndexOf("\n") + 1);
  const marker = LIST_MARKER.exec(lineStart)?.[0] ?? "";
  return {
    start: lineStart.slice(marker.length).trimStart(),
    end: textAfter.split("\n", 1)[0] ?? "",
    isListItem: marker !== "",
  };
}

/** Entries of a list look like their neighbours; a few words in a field of their own are a term. */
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

/** Whether the sentence does, rather than another one beginning there. */
function isSentenceContinued(restOfLine: string, isSentenceStart: boolean): boolean {
  if (/^[)\]]/.test(restOfLine) && !isSentenceStart) return true;
  const nextText = restOfLine.replace(/^[)\]"'”’»]+/, "").trimStart();
  if (nextText === "") return false;
  if (!/^\p{Lu}/u.test(nextText)) return !/^["“„«([\p{Extended_Pictographic}]/u.test(nextText);
  // "I" and names have their capital in the middle too.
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

/** A straight quotation mark looks the same at both ends. */
const hasClosedQuotes = (text: string) => (text.match(/"/g)?.length ?? 0) % 2 === 0;

/** As the phone tells it with a recording. */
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
