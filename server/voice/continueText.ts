import { isRecord } from "../json";

/** Whatever opens something, joins something, or is written without blanks. */
const JOINS =
  /[\s([{<"'“„‘«¿¡/\\@#_–—-]$|[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}。、！？]$/u;
const STARTS_ALONE = /^[\s\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]/u;

/** With a blank in front where the text would stick to what stands before it. */
export function continueText(before: string, text: string): string {
  const isJoined = before === "" || JOINS.test(before) || STARTS_ALONE.test(text);
  return isJoined || text === "" ? text : ` ${text}`;
}

/** What stands before the cursor, as the phone tells it with a recording. */
export function textBeforeIn(audioContext: unknown): string {
  let place: unknown = audioContext;
  for (const part of ["text_insertion_point", "cursor_state", "text_before_cursor"]) {
    place = isRecord(place) ? place[part] : undefined;
  }
  return typeof place === "string" ? place : "";
}
