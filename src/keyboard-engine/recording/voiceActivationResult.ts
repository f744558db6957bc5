import { t } from "../../i18n/i18n";
import type { Notice } from "../notices/notice";
import { TALVORAN_SCHEME } from "../talvoranScheme";

export interface VoiceActivationResult {
  isUserLogin: boolean;
  isPermissionAccess: boolean;
  /** The recording has been asked for. */
  isEnableAudio: boolean;
  /** The main app was opened, to sign in or to record. */
  isJumpApp: boolean;
  /** For the caller to show. */
  notice?: Notice;
}

export const EMPTY_ACTIVATION_RESULT: VoiceActivationResult = {
  isUserLogin: false,
  isPermissionAccess: false,
  isEnableAudio: false,
  isJumpApp: false,
};

/** With a button that leads to where the user can change it. */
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
