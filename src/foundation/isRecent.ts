/**
 * Whether a stored timestamp is less than `maxAgeMs` old. False for a timestamp in the future,
 * which occurs if the device's clock has been changed.
 */
export function isRecent(timestamp: number, maxAgeMs: number): boolean {
  const ageMs = Date.now() - timestamp;
  return ageMs >= 0 && ageMs < maxAgeMs;
}
