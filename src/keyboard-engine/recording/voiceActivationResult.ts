import { t } from "../../i18n/i18n";
import { TALVORAN_SCHEME } from "../talvoranScheme";
import type { ErrorInfo } from "./errorInfoState";

export interface VoiceActivationResult {
  isUserLogin: boolean;
  isPermissionAccess: boolean;
  /** The recording has been asked for. */
  isEnableAudio: boolean;
  /** The main app was opened, to sign in or to record. */
  isJumpApp: boolean;
  /** For the caller to show. */
  errorInfo?: Partial<ErrorInfo>;
}

export const NOTHING: VoiceActivationResult = {
  isUserLogin: false,
  isPermissionAccess: false,
  isEnableAudio: false,
  isJumpApp: false,
};

/** With a button that leads to where the user can change it. */
export const settingsNotice = (message: string, link: string): Partial<ErrorInfo> => ({
  type: "info",
  message: t(message),
  button: {
    text: t("messages__error__open_settings_button"),
    action: { type: "url", value: link },
  },
});

export const noTargetLanguage = () =>
  settingsNotice(
    "messages__error__translation_language_not_set",
    TALVORAN_SCHEME.TRANSLATION_LANGUAGE,
  );
