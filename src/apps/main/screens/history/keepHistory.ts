import { TIME_UNITS } from "../../../../foundation/configConstants";
import { KEEP_FOREVER, KEEP_NOTHING } from "../../../../services/history/retention";

/** For how long dictations may stay on the phone. */
export const KEEP_HISTORY_OPTIONS = [
  { name: "never", duration: KEEP_NOTHING },
  { name: "24h", duration: TIME_UNITS.DAY },
  { name: "1w", duration: 7 * TIME_UNITS.DAY },
  { name: "1m", duration: 30 * TIME_UNITS.DAY },
  { name: "forever", duration: KEEP_FOREVER },
] as const;

type Step = "nothing" | "apply" | "askToTurnOff" | "askToDeleteOld";

/** What a choice leads to: whoever would lose something is asked first. */
export function stepAfterChoice(current: number, chosen: number, hasRows: boolean): Step {
  if (chosen === current) return "nothing";
  const isLonger = chosen === KEEP_FOREVER || (current !== KEEP_FOREVER && chosen > current);
  if (isLonger || !hasRows) return "apply";
  return chosen === KEEP_NOTHING ? "askToTurnOff" : "askToDeleteOld";
}
