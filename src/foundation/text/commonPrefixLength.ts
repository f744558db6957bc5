/** Returns how many UTF-16 code units the beginnings of two texts have in common. */
export function commonPrefixLength(a: string, b: string): number {
  let length = 0;
  while (length < a.length && a[length] === b[length]) length++;
  return length;
}
