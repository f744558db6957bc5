import { useTranslation } from "../../../../i18n/i18n";
import { useDeviceLocale } from "../../../../i18n/useDeviceLocale";
import {
  formatTimeForSeparateRendering,
  formatUsageNumber,
} from "../../../../services/account/usage/usageFormat";
import { type CountUpOptions, useCountUp } from "./useCountUp";

/** Animates a duration towards `seconds`, and returns its current value with the formatted text. */
export function useUserUsageTimeValue(seconds: number, options?: CountUpOptions) {
  const { language } = useTranslation().i18n;
  const { currentValue, isAnimating } = useCountUp(seconds, options);
  const wholeSeconds = Math.round(currentValue);
  return {
    currentValue: wholeSeconds,
    displayValue: formatTimeForSeparateRendering(wholeSeconds, language),
    isAnimating,
  };
}

/** Animates a number towards `value`, and returns its current value with the formatted text. */
export function useUserUsageNumberValue(value: number, options?: CountUpOptions) {
  const locale = useDeviceLocale();
  const { currentValue, isAnimating } = useCountUp(value, options);
  return { currentValue, displayValue: formatUsageNumber(currentValue, locale), isAnimating };
}
