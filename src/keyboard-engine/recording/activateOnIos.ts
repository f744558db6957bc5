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
  NOTHING,
  noTargetLanguage,
  settingsNotice,
  type VoiceActivationResult,
} from "./voiceActivationResult";

/** This app's page in the system's settings. */
const SYSTEM_SETTINGS = "app-settings:";

/**
 * A keyboard on iOS has no microphone of its own. The main app has to be awake
 * with an open one; otherwise it is opened, records and leads back.
 */
export async function activateOnIos(
  context: KeyboardInputContext,
  user: UserInfo | null,
  isWanted: () => boolean,
): Promise<VoiceActivationResult> {
  const { hostAppBundleId = "", hasFullAccess, voiceSessionMode } = context;
  if (!user?.auth) {
    if (hasFullAccess) return jump(TALVORAN_SCHEME.LOGIN, NOTHING);
    const message = t(ERROR_MESSAGES.AUTH_UNAUTHORIZED);
    return { ...NOTHING, notice: { kind: "info", message } };
  }
  const signedIn = { ...NOTHING, isUserLogin: true };
  if (!hasFullAccess) {
    const notice = settingsNotice("messages__error__enable_full_access", SYSTEM_SETTINGS);
    return { ...signedIn, notice };
  }
  const allowed = { ...signedIn, isPermissionAccess: true };
  const isTranslation = voiceSessionMode === VoiceSessionModeEnum.TRANSLATION;
  if (isTranslation && !user.translation_settings?.target_languages?.[0]) {
    return { ...allowed, notice: noTargetLanguage() };
  }
  const isReady = await isMainAppReady(hostAppBundleId);
  if (!isWanted()) return NOTHING;
  if (!isReady) {
    const query = `action=onStartVoiceRecording&hostAppBundleId=${hostAppBundleId}`;
    return jump(`${TALVORAN_SCHEME.HOME}?${query}`, allowed);
  }
  await darwinEventBusService.emit("onStartVoiceRecording");
  return { ...allowed, isEnableAudio: true };
}

async function isMainAppReady(host: string): Promise<boolean> {
  const [{ success }, microphone, mainApp] = await Promise.all([
    darwinEventBusService.pingApp("main"),
    sharedStorageService.getItem("microphoneRecorderState"),
    sharedStorageService.getItem("mainAppState"),
  ]);
  const isOpen = microphone !== null && microphone.status !== MicrophoneRecorderStatusEnum.IDLE;
  return success && (host === TALVORAN_APP_ID || isOpen || mainApp?.isPIPActive === true);
}

function jump(link: string, result: VoiceActivationResult): VoiceActivationResult {
  fireAndForget(keyboardInputService.openURL(link));
  return { ...result, isJumpApp: true };
}
