/** UTF-8 to text. A part of a file may begin or end within a character, which is left out. */
export function decodeText(bytes: Uint8Array): string {
  let start = 0;
  while (isWithinCharacter(bytes[start])) start++;
  let last = bytes.length - 1;
  while (last > start && isWithinCharacter(bytes[last])) last--;
  const isComplete = last + lengthOf(bytes[last] ?? 0) <= bytes.length;
  // Not every script engine of a phone has a text decoder.
  let escaped = "";
  for (const byte of bytes.subarray(start, isComplete ? bytes.length : last)) {
    escaped += byte < 16 ? `%0${byte.toString(16)}` : `%${byte.toString(16)}`;
  }
  return decodeURIComponent(escaped);
}

const isWithinCharacter = (byte = 0) => (byte & 0xc0) === 0x80;

/** How many bytes a character has, by its first one. */
function lengthOf(lead: number): number {
  if (lead < 0x80) return 1;
  if (lead < 0xe0) return 2;
  return lead < 0xf0 ? 3 : 4;
}
