/** Returns the length of the common prefix of two strings, in UTF-16 code units. */
export function commonPrefixLength(a: string, b: string): number {
  let length = 0;
  while (length < a.length && a[length] === b[length]) length++;
  return length;
}
