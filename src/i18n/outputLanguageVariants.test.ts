import { expect, test } from "vitest";
import {
  matchSystemLanguageToOutputLanguage,
  SUPPORTED_OUTPUT_LANGUAGE_VARIANTS,
} from "./outputLanguageVariants";

test.each([
  ["", undefined],
  ["  ", undefined],
  ["en", undefined],
  ["EN-us", "en-US"],
  [" en_GB ", "en-GB"],
  ["en-GB-u-ca-gregory", "en-GB"],
  ["en-Latn-US", "en-US"],
  ["en-AU", undefined],
  ["zh-Hant-TW", "zh-TW"],
  ["zh-Hant-MO", undefined],
  ["zh-Hans", undefined],
  ["zh_CN", "zh-CN"],
  ["es-419", undefined],
  // This tag has three parts, like "zh-Hant-TW", but the second part is the region instead of the
  // script.
  ["es-ES-valencia", undefined],
  ["zh-Hant-TW-x-own", "zh-TW"],
  ["not a tag", undefined],
])('maps the device language "%s" to the output language variant %s', (tag, code) => {
  const variant = matchSystemLanguageToOutputLanguage(tag, SUPPORTED_OUTPUT_LANGUAGE_VARIANTS);
  expect(variant?.code).toBe(code);
});
