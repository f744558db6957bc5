import { TALVORAN_APP_ID } from "../../foundation/configConstants";
import { darwinEventBusService } from "../../foundation/darwinEventBusService";
import { ERROR_MESSAGES } from "../../foundation/errorMessages";
import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import { MicrophoneRecorderStatusEnum } from "../../foundation/native/stored/microphoneEnums";
import type { UserInfo } from "../../foundation/native/stored/UserInfo";
import { VoiceSessionModeEnum } from "../../foundation/native/stored/voiceEnums";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { t } from "../../i18n/i18n";
import { keyboardInputService } from "../host/keyboardInputService";
import { TALVORAN_SCHEME } from "../talvoranScheme";
import {
  createSettingsNotice,
  createTargetLanguageNotice,
  EMPTY_ACTIVATION_RESULT,
  type VoiceActivationResult,
} from "./voiceActivationResult";

/** Opens Talvoran's page in the iOS settings. */
const SYSTEM_SETTINGS_URL = "app-settings:";

/**
 * Starts a recording on iOS. Keyboards can't use the microphone there, so the main app records. If
 * the main app can't start a recording in the background, opens that app. It then starts the
 * recording and leads the user back to the host app.
 */
export async function activateVoiceRecorderOnIos(
  context: KeyboardInputContext,
  user: UserInfo | null,
  isStillStarting: () => boolean,
): Promise<VoiceActivationResult> {
  const { hostAppBundleId = "", hasFullAccess, voiceSessionMode } = context;
  if (!user?.auth) {
    if (hasFullAccess) return openMainApp(TALVORAN_SCHEME.LOGIN, EMPTY_ACTIVATION_RESULT);
    const message = t(ERROR_MESSAGES.AUTH_UNAUTHORIZED);
    return { ...EMPTY_ACTIVATION_RESULT, notice: { kind: "info", message } };
  }
  const signedInResult = { ...EMPTY_ACTIVATION_RESULT, isUserLogin: true };
  if (!hasFullAccess) {
    const notice = createSettingsNotice("messages__error__enable_full_access", SYSTEM_SETTINGS_URL);
    return { ...signedInResult, notice };
  }
  const permittedResult = { ...signedInResult, isPermissionAccess: true };
  const isTranslation = voiceSessionMode === VoiceSessionModeEnum.TRANSLATION;
  if (isTranslation && !user.translation_settings?.target_languages?.[0]) {
    return { ...permittedResult, notice: createTargetLanguageNotice() };
  }
  const isReady = await isMainAppReady(hostAppBundleId);
  if (!isStillStarting()) return EMPTY_ACTIVATION_RESULT;
  if (!isReady) {
    const query = `action=onStartVoiceRecording&hostAppBundleId=${hostAppBundleId}`;
    return openMainApp(`${TALVORAN_SCHEME.HOME}?${query}`, permittedResult);
  }
  await darwinEventBusService.emit("onStartVoiceRecording");
  return { ...permittedResult, isEnableAudio: true };
}

async function isMainAppReady(hostAppBundleId: string): Promise<boolean> {
  const [{ success }, microphone, mainApp] = await Promise.all([
    darwinEventBusService.pingApp("main"),
    sharedStorageService.getItem("microphoneRecorderState"),
    sharedStorageService.getItem("mainAppState"),
  ]);
  const isMicrophoneOpen =
    microphone !== null && microphone.status !== MicrophoneRecorderStatusEnum.IDLE;
  return (
    success &&
    (hostAppBundleId === TALVORAN_APP_ID || isMicrophoneOpen || mainApp?.isPIPActive === true)
  );
}

function openMainApp(url: string, result: VoiceActivationResult): VoiceActivationResult {
  fireAndForget(keyboardInputService.openURL(url));
  return { ...result, isJumpApp: true };
}
