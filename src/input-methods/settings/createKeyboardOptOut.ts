import { TIME_UNITS } from "../../foundation/configConstants";
import type { KeyboardOptOut } from "../../foundation/native/stored/KeyboardSettings";

/**
 * How long to wait before automatically re-adding a keyboard that the user removed. More than eight
 * years, because the user probably doesn't want it back.
 */
const OPT_OUT_COOLDOWN_MS = 3000 * TIME_UNITS.DAY;

export const createKeyboardOptOut = (now: Date): KeyboardOptOut => ({
  opted_out_at: now.toISOString(),
  opt_out_until: new Date(now.getTime() + OPT_OUT_COOLDOWN_MS).toISOString(),
});
