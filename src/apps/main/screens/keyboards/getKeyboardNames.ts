import type { KeyboardAppEntry } from "../../../../foundation/native/stored/KeyboardSettings";
import type { t as translate } from "../../../../i18n/i18n";
import { getInputMethodNames } from "../../../../input-methods/getInputMethodNames";

/** Returns the name of a keyboard, and a detail that distinguishes it from similar keyboards. */
export const getKeyboardNames = (
  entry: KeyboardAppEntry,
  t: typeof translate,
): [string, string?] =>
  entry.type === "voice"
    ? [t("keyboard_settings__voice_label"), t("keyboard_settings__voice_subtitle_main_keyboard")]
    : getInputMethodNames(entry, t);
