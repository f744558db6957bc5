/**
 * Whether a stored timestamp is less than `maxAgeMs` old. False if it is in the future, for example
 * because the device's clock has been changed.
 */
export function isRecent(timestamp: number, maxAgeMs: number): boolean {
  const ageMs = Date.now() - timestamp;
  return ageMs >= 0 && ageMs < maxAgeMs;
}
