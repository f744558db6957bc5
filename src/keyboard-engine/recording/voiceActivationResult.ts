import { t } from "../../i18n/i18n";
import type { Notice } from "../notices/notice";
import { TALVORAN_SCHEME } from "../talvoranScheme";

export interface VoiceActivationResult {
  isUserLogin: boolean;
  isPermissionAccess: boolean;
  /** Whether the keyboard has requested a recording. */
  isEnableAudio: boolean;
  /** Whether the main app was opened to sign in or, on iOS, to record. */
  isJumpApp: boolean;
  /** A notice that the caller has to display, if any. */
  notice?: Notice;
}

export const EMPTY_ACTIVATION_RESULT: VoiceActivationResult = {
  isUserLogin: false,
  isPermissionAccess: false,
  isEnableAudio: false,
  isJumpApp: false,
};

/**
 * Creates a notice with a button that opens the settings page where the user can solve the problem.
 */
export const createSettingsNotice = (message: string, settingsUrl: string): Notice => ({
  kind: "info",
  message: t(message),
  button: { text: t("messages__error__open_settings_button"), url: settingsUrl },
});

export const createTargetLanguageNotice = () =>
  createSettingsNotice(
    "messages__error__translation_language_not_set",
    TALVORAN_SCHEME.TRANSLATION_LANGUAGE,
  );
