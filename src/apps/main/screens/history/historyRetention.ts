import { TIME_UNITS } from "../../../../foundation/configConstants";
import { KEEP_FOREVER, KEEP_NOTHING } from "../../../../services/history/retention";

/** Options for how long the app keeps dictations. */
export const RETENTION_OPTIONS = [
  { name: "never", duration: KEEP_NOTHING },
  { name: "24h", duration: TIME_UNITS.DAY },
  { name: "1w", duration: 7 * TIME_UNITS.DAY },
  { name: "1m", duration: 30 * TIME_UNITS.DAY },
  { name: "forever", duration: KEEP_FOREVER },
] as const;

type RetentionChangeAction = "nothing" | "apply" | "askToTurnOff" | "askToDeleteOld";

/**
 * Returns how to apply a new retention period. If there are dictations, the user has to confirm a
 * shorter one, because it may delete some.
 */
export function resolveRetentionChange(
  currentDuration: number,
  newDuration: number,
  hasRows: boolean,
): RetentionChangeAction {
  if (newDuration === currentDuration) return "nothing";
  const isLonger =
    newDuration === KEEP_FOREVER ||
    (currentDuration !== KEEP_FOREVER && newDuration > currentDuration);
  if (isLonger || !hasRows) return "apply";
  return newDuration === KEEP_NOTHING ? "askToTurnOff" : "askToDeleteOld";
}
