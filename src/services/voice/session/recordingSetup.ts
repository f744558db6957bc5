import { ERROR_MESSAGES } from "../../../foundation/errorMessages";
import { ReachabilityModule } from "../../../foundation/native/ReachabilityModule";
import type { KeyboardInputContext } from "../../../foundation/native/stored/KeyboardInputContext";
import type { UserInfo } from "../../../foundation/native/stored/UserInfo";
import { VoiceRecorderErrorTypeEnum } from "../../../foundation/native/stored/voiceEnums";
import { appSettingService } from "../../../foundation/settings/appSettingService";
import { sharedStorageService } from "../../../foundation/storage/sharedStorageService";
import { t } from "../../../i18n/i18n";
import { userInfoService } from "../../account/userInfoService";
import { isMicrophoneAllowed } from "../../audio/isMicrophoneAllowed";
import type { AudioContextRecord } from "../audioContextRecord";
import { audioContextService } from "../audioContextService";

/** The user, settings and context at the start of a recording. */
export interface RecordingSetup {
  context: KeyboardInputContext;
  user: UserInfo | null;
  settings: Awaited<ReturnType<typeof appSettingService.getAppSettings>>;
  audioContext: AudioContextRecord;
}

export async function loadRecordingSetup(): Promise<RecordingSetup> {
  const [sharedValues, settings, audioContext] = await Promise.all([
    sharedStorageService.get(["userInfo", "keyboardInputContext"]),
    appSettingService.getAppSettings(),
    audioContextService.getAudioContext(),
  ]);
  const { userInfo: user, keyboardInputContext: context } = sharedValues;
  return { user, context: context ?? {}, settings, audioContext };
}

/** The reason why a recording can't start, and the message for the user. */
export interface RecordingStartError {
  errorType: VoiceRecorderErrorTypeEnum;
  code?: number;
  message: string;
  log?: [step: string, content: unknown];
}

const { AUTH_ERROR, NETWORK_ERROR, PERMISSION_ERROR, UNKNOWN_ERROR } = VoiceRecorderErrorTypeEnum;

/**
 * Checks the sign-in, the microphone permission and the network at the same time. Returns the first
 * error in this order, or null.
 */
export async function findRecordingStartError(): Promise<RecordingStartError | null> {
  try {
    const [isLogin, reachability, hasMicrophonePermission] = await Promise.all([
      userInfoService.isLogin(),
      ReachabilityModule.getState(),
      isMicrophoneAllowed(),
    ]);
    if (!isLogin) {
      const message = t(ERROR_MESSAGES.AUTH_UNAUTHORIZED);
      return { errorType: AUTH_ERROR, message, log: ["not login", ""] };
    }
    if (!hasMicrophonePermission) {
      const message = t(ERROR_MESSAGES.PERMISSION_MICROPHONE_REQUIRED);
      return { errorType: PERMISSION_ERROR, message, log: ["microphone permission", ""] };
    }
    // Treat an unknown network state as connected.
    if (reachability.isConnected !== false) return null;
    const message = t(ERROR_MESSAGES.NO_INTERNET_CONNECTION);
    return { errorType: NETWORK_ERROR, message, log: ["no internet connection", reachability] };
  } catch {
    return { errorType: UNKNOWN_ERROR, message: t(ERROR_MESSAGES.TRANSCRIPT_FAILED) };
  }
}
