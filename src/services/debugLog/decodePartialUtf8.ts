/** Matches one complete UTF-8 character in percent-encoding. */
const ESCAPED_CHARACTER_PATTERN = /%[0-7].|%[cd].%[89ab].|%e.(?:%[89ab].){2}|%f.(?:%[89ab].){3}/g;

/**
 * Decodes UTF-8 and skips incomplete characters. They occur if only a part of a file is read, or if
 * a full disk has truncated a log entry.
 */
export function decodePartialUtf8(bytes: Uint8Array): string {
  // Don't use `TextDecoder`, because some JavaScript engines don't have it.
  let escaped = "";
  for (const byte of bytes) {
    escaped += byte < 16 ? `%0${byte.toString(16)}` : `%${byte.toString(16)}`;
  }
  return decodeURIComponent(escaped.match(ESCAPED_CHARACTER_PATTERN)?.join("") ?? "");
}
