/**
 * Compares two JSON values by content. Values that aren't JSON are equal only if they are
 * identical.
 */
export function isDeepEqual(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  if (Array.isArray(a) && Array.isArray(b)) {
    return a.length === b.length && a.every((item, index) => isDeepEqual(item, b[index]));
  }
  if (!isPlainObject(a) || !isPlainObject(b)) return false;
  const keys = getDefinedKeys(a);
  return (
    keys.length === getDefinedKeys(b).length && keys.every((key) => isDeepEqual(a[key], b[key]))
  );
}

// Members whose value is `undefined` are ignored, because JSON omits them.
const getDefinedKeys = (value: Record<string, unknown>) =>
  Object.keys(value).filter((key) => value[key] !== undefined);

function isPlainObject(value: unknown): value is Record<string, unknown> {
  if (typeof value !== "object" || value === null) return false;
  const prototype = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}
