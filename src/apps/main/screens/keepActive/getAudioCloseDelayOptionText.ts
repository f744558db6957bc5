import { TIME_UNITS } from "../../../../foundation/configConstants";
import { t } from "../../../../i18n/i18n";

const DELAY_TEXT_KEYS: Partial<Record<number, string>> = {
  [-1]: "never",
  [12 * TIME_UNITS.HOUR]: "for_12_hours",
  [5 * TIME_UNITS.MINUTE]: "for_5_minutes",
  [10 * TIME_UNITS.SECOND]: "for_10_seconds",
  0: "immediately",
};

/** Returns the label of an option for how long the microphone stays open. */
export function getAudioCloseDelayOptionText(delay: number): string {
  const textKey = DELAY_TEXT_KEYS[delay];
  // The translations lack the label for a delay of 0, so fall back to English.
  const defaultValue = "Immediately";
  if (textKey) return t(`home__voice_status__audio_close_delay__${textKey}`, { defaultValue });
  if (delay >= TIME_UNITS.MINUTE) return `${Math.round(delay / TIME_UNITS.MINUTE)} min`;
  return delay > 0 ? `${delay / TIME_UNITS.SECOND}s` : String(delay);
}
