import { isRecord } from "../json";
import { hasOwnCapital } from "./writeSentences";

/** Where a text goes. */
export interface Place {
  before: string;
  after: string;
  /** One of Talvoran's own fields, such as the dictionary's. */
  isOwnField: boolean;
}

const OWN_APP = "com.talvoran.mobile";

/** Written without blanks. */
const CJK = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}。、！？]/u;
const JOINS_BEHIND = /[\s([{<'“„‘«¿¡/\\@#_–—-]$/;
const JOINS_BEFORE = /^[\s.,;:!?…)\]}>'”’»/\\@_–—-]/;

const ABBREVIATION = /\b(?:e\.g|i\.e|vs|mr|mrs|ms|dr|approx)\.\s*$/i;
const SENTENCE_END = /(?:^|[.!?…。！？]|\p{Extended_Pictographic}\u{fe0f}?)[)\]"'”’»]*\s*$/u;

const LIST_MARK = /^\s*(?:[-*•–]|\d+[.)])(?: \[[ x]\])?\s+/i;

/**
 * The text as a person would write it there: a capital where a sentence begins, its
 * full stop where one ends, and a blank where it would stick to its neighbours.
 */
export function fitIntoText(place: Place, text: string, terms: string[] = []): string {
  if (text === "") return "";
  const { before, after } = place;
  const line = lineAt(place);
  const style = styleAt(place, text, line.isListed);
  const starts = line.start === "" ? style.hasCapital : startsSentence(before);
  const goesOn = continuesBehind(line.end, starts);
  let fitted = starts ? text : withoutCapital(text, terms);
  if (goesOn || !style.hasStop) fitted = fitted.replace(/\.$/, "");
  // A question keeps its mark inside the quotation marks.
  if (goesOn && !/^["'”’»]/.test(after)) fitted = fitted.replace(/\?$/, "");
  return blankBetween(before, fitted) + fitted + blankBetween(before + fitted, after);
}

/** The line around the caret, without its list mark. */
function lineAt({ before, after }: Place) {
  const start = before.slice(before.lastIndexOf("\n") + 1);
  const mark = LIST_MARK.exec(start)?.[0] ?? "";
  return {
    start: start.slice(mark.length).trimStart(),
    end: after.split("\n", 1)[0] ?? "",
    isListed: mark !== "",
  };
}

/** Entries of a list look like their neighbours; a few words in a field of their own are a term. */
function styleAt(place: Place, text: string, isListed: boolean) {
  const wordCount = text.split(/\s+/).length;
  if (place.isOwnField && wordCount <= 2) return { hasCapital: false, hasStop: false };
  const linesAbove = place.before.split("\n").slice(0, -1).reverse();
  const linesBelow = place.after.split("\n").slice(1);
  const neighbour = [...linesAbove, ...linesBelow].find(
    (line) => line.trim() !== "" && LIST_MARK.test(line) === isListed,
  );
  const entry = neighbour?.replace(LIST_MARK, "") ?? "";
  if (!isListed && (wordCount > 3 || !/[\p{L}\p{N}]\s*$/u.test(entry))) {
    return { hasCapital: true, hasStop: true };
  }
  return { hasCapital: !/^\p{Ll}/u.test(entry), hasStop: /[.!?]\s*$/.test(entry) };
}

function startsSentence(before: string): boolean {
  const isQuote = /[“„«]$/.test(before) || (before.endsWith('"') && !isClosed(before));
  const outside = before.replace(/[([{]$/, "");
  return isQuote || (SENTENCE_END.test(outside) && !ABBREVIATION.test(outside));
}

/** Whether the sentence does, rather than another one beginning there. */
function continuesBehind(rest: string, startsHere: boolean): boolean {
  if (/^[)\]]/.test(rest) && !startsHere) return true;
  const next = rest.replace(/^[)\]"'”’»]+/, "").trimStart();
  if (next === "") return false;
  if (!/^\p{Lu}/u.test(next)) return !/^["“„«([\p{Extended_Pictographic}]/u.test(next);
  // "I" and names have their capital in the middle too.
  return !startsHere && hasOwnCapital(next);
}

const withoutCapital = (text: string, terms: string[]) =>
  hasOwnCapital(text, terms) ? text : text.charAt(0).toLowerCase() + text.slice(1);

function blankBetween(left: string, right: string): string {
  if (left === "" || right === "") return "";
  const isJoined =
    JOINS_BEHIND.test(left) ||
    JOINS_BEFORE.test(right) ||
    CJK.test(left.slice(-1)) ||
    CJK.test(right.charAt(0)) ||
    (left.endsWith('"') && !isClosed(left)) ||
    (right.startsWith('"') && !isClosed(left));
  return isJoined ? "" : " ";
}

/** A straight quotation mark looks the same at both ends. */
const isClosed = (text: string) => (text.match(/"/g)?.length ?? 0) % 2 === 0;

/** As the phone tells it with a recording. */
export function readPlace(audioContext: unknown): Place {
  const read = (...path: string[]) => {
    let value = audioContext;
    for (const part of path) value = isRecord(value) ? value[part] : undefined;
    return typeof value === "string" ? value : "";
  };
  const cursor = ["text_insertion_point", "cursor_state"];
  return {
    before: read(...cursor, "text_before_cursor"),
    after: read(...cursor, "text_after_cursor"),
    isOwnField: read("active_application", "app_identifier") === OWN_APP,
  };
}
