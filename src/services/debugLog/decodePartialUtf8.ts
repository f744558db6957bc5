/** The escapes of one character in UTF-8. */
const ESCAPED_CHARACTER_PATTERN = /%[0-7].|%[cd].%[89ab].|%e.(?:%[89ab].){2}|%f.(?:%[89ab].){3}/g;

/**
 * UTF-8 to text. A part of a file may begin or end within a character, and a full disk
 * cuts off an entry anywhere: what is left of such a character is left out.
 */
export function decodePartialUtf8(bytes: Uint8Array): string {
  // Not every script engine of a phone has a text decoder.
  let escaped = "";
  for (const byte of bytes) {
    escaped += byte < 16 ? `%0${byte.toString(16)}` : `%${byte.toString(16)}`;
  }
  return decodeURIComponent(escaped.match(ESCAPED_CHARACTER_PATTERN)?.join("") ?? "");
}
