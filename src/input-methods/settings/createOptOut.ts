import { TIME_UNITS } from "../../foundation/configConstants";
import type { KeyboardOptOut } from "../../foundation/native/stored/KeyboardSettings";

/** Whoever has removed a keyboard hardly wants it back by itself. */
const OPT_OUT_COOLDOWN_MS = 3000 * TIME_UNITS.DAY;

export const createOptOut = (now: Date): KeyboardOptOut => ({
  opted_out_at: now.toISOString(),
  opt_out_until: new Date(now.getTime() + OPT_OUT_COOLDOWN_MS).toISOString(),
});
