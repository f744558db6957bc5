/**
 * Whether a stored timestamp is less than `maxAgeMs` old. False for a timestamp in the future,
 * which was stored while the device's clock was wrong.
 */
export function isRecent(timestamp: number, maxAgeMs: number): boolean {
  const ageMs = Date.now() - timestamp;
  return ageMs >= 0 && ageMs < maxAgeMs;
}
