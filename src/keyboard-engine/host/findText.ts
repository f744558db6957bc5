import { type ContextSnapshot, isOtherApp } from "./contextSnapshot";
import { findWindow } from "./findWindow";

const INVISIBLE = /[\u200b-\u200f\u2060\ufeff\s]/g;

/** How far the caret is from the end of a text that a snapshot has selected; null when the host does not show it. */
export function distanceToEnd(own: ContextSnapshot, shown: ContextSnapshot): number | null {
  const end = own.textBeforeCursor.length + own.selectedText.length;
  const caret = shown.textBeforeCursor.length + shown.selectedText.length;
  const at = findInField(own, shown, end - caret);
  return at === null ? null : end - at - caret;
}

/** Whether two fields, seen at different times, may be the same one with the same text. */
export function isSameField(one: ContextSnapshot, other: ContextSnapshot): boolean {
  if (isOtherApp(one, other) || one.keyboardType !== other.keyboardType) return false;
  const at = findInField(one, other);
  return at !== null && findInField(other, one, -at) !== null;
}

/** Where the shown window lies in the known one, if the field can go on where it ends. */
function findInField(
  { fullText: known }: ContextSnapshot,
  shown: ContextSnapshot,
  expected?: number,
): number | null {
  const at = findWindow(known, shown.fullText, expected);
  if (at === null) return null;
  const end = at + shown.fullText.length;
  const isStart = at <= 0 || mayContinue(shown.textBeforeCursor, shown);
  const isEnd = end >= known.length || mayContinue(shown.textAfterCursor, shown);
  return isStart && isEnd ? at : null;
}

/** The most that an app has ever shown on one side of the caret. */
const widest = new Map<string, number>();

/** Whether the text may go on beyond this side of the caret: less than the most is all that there is. */
export function mayContinue(side: string, shown: ContextSnapshot): boolean {
  const { hostAppBundleId, textBeforeCursor, textAfterCursor } = shown;
  const sides = [textBeforeCursor.length, textAfterCursor.length];
  const most = Math.max(widest.get(hostAppBundleId) ?? 0, ...sides);
  widest.set(hostAppBundleId, most);
  return side !== "" && side.length >= most - 1;
}

/**
 * Whether the host shows the caret between these texts, as far as it shows them.
 * Right behind the caret may still stand something of the keyboard's own.
 */
export function isBetween(
  before: string,
  after: string,
  shown: ContextSnapshot,
  own = "",
): boolean {
  const { textBeforeCursor, selectedText, textAfterCursor } = shown;
  const behind = textAfterCursor.slice(own.length);
  const isCut = own !== "" && behind === "" && mayContinue(textAfterCursor, shown);
  return (
    selectedText === "" &&
    endAlike(before, textBeforeCursor) &&
    own.startsWith(textAfterCursor.slice(0, own.length)) &&
    (isCut || startAlike(after, behind))
  );
}

export const endAlike = (a: string, b: string) =>
  a && b ? a.endsWith(b) || b.endsWith(a) : a === b;

const startAlike = (a: string, b: string) =>
  (a !== "" && b !== "" && (a.startsWith(b) || b.startsWith(a))) || isBlank(a + b);

/** Some hosts put a line break or an invisible mark at the end of a text, and take it away again. */
export const isBlank = (text: string) => text.replace(INVISIBLE, "") === "";

/** What fields do to a text that they are given, beside shortening it. */
const HABITS: readonly ((text: string) => string)[] = [
  (text) => text,
  (text) => text.toUpperCase(),
  (text) => text.trimStart(),
  (text) => text.replaceAll("\n", ""),
];

/** Whether a field holds this text where the caret stood before. */
export function isTextInserted(
  text: string,
  before: ContextSnapshot,
  now: ContextSnapshot,
): boolean {
  const open = before.textBeforeCursor + text;
  const isAll = open === now.textBeforeCursor || mayContinue(now.textBeforeCursor, now);
  const isSame = open.endsWith(now.textBeforeCursor);
  return isSame && isAll && isBetween(open, before.textAfterCursor, now);
}

/**
 * Whether a field that has cut the text short would look the same. Of "no, no, no"
 * a window that ends within it does not show how often it stands there.
 */
export function mayBeTruncated(
  text: string,
  before: ContextSnapshot,
  now: ContextSnapshot,
): boolean {
  for (let length = text.length - 1; length >= 0; length--) {
    if (isTextInserted(text.slice(0, length), before, now)) return true;
  }
  return false;
}

/**
 * What a field has made of a text that was written at a caret. Null when it does
 * not look like it, or could be more than one thing: "no, no" or "no, no, no".
 */
export function findInsertedText(
  sent: string,
  before: ContextSnapshot,
  now: ContextSnapshot,
): string | null {
  const found = new Set<string>();
  // None of it, too: a full field takes nothing.
  for (let length = sent.length; length >= 0; length--) {
    for (const change of HABITS) {
      const held = change(sent.slice(0, length));
      if (isTextInserted(held, before, now)) found.add(held);
    }
  }
  const [only, another] = found;
  return only && another === undefined ? only : null;
}
