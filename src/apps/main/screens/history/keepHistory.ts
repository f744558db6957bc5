import { TIME_UNITS } from "../../../../foundation/configConstants";

const FOREVER = -1;
const NOTHING = 0;

/** For how long dictations stay on the phone: values of the setting `historyDurationSeconds`. */
export const KEEP_HISTORY_OPTIONS = [
  { name: "never", seconds: NOTHING },
  { name: "24h", seconds: TIME_UNITS.DAY },
  { name: "1w", seconds: 7 * TIME_UNITS.DAY },
  { name: "1m", seconds: 30 * TIME_UNITS.DAY },
  { name: "forever", seconds: FOREVER },
] as const;

type Step = "nothing" | "apply" | "askToTurnOff" | "askToDeleteOld";

/** What a choice leads to: whoever would lose something is asked first. */
export function stepAfterChoice(current: number, chosen: number, hasRows: boolean): Step {
  if (chosen === current) return "nothing";
  const isLonger = chosen === FOREVER || (current !== FOREVER && chosen > current);
  if (isLonger || !hasRows) return "apply";
  return chosen === NOTHING ? "askToTurnOff" : "askToDeleteOld";
}
