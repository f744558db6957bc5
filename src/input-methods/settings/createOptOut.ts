import { TIME_UNITS } from "../../foundation/configConstants";
import type { KeyboardOptOut } from "../../foundation/native/stored/KeyboardSettings";

/**
 * How long a keyboard that the user has removed isn't added again automatically. It is more than
 * eight years, because the user hardly wants the keyboard back.
 */
const OPT_OUT_COOLDOWN_MS = 3000 * TIME_UNITS.DAY;

export const createOptOut = (now: Date): KeyboardOptOut => ({
  opted_out_at: now.toISOString(),
  opt_out_until: new Date(now.getTime() + OPT_OUT_COOLDOWN_MS).toISOString(),
});
