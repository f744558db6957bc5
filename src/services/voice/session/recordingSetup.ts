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

/** What a recording needs to know beside the microphone. */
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

/** Why there is no recording, and what the user reads about it. */
export interface RecordingStartError {
  errorType: VoiceRecorderErrorTypeEnum;
  code?: number;
  message: string;
  log?: [step: string, content: unknown];
}

const { AUTH_ERROR, NETWORK_ERROR, PERMISSION_ERROR, UNKNOWN_ERROR } = VoiceRecorderErrorTypeEnum;

/** Everything is asked at once; the first that is missing counts. */
export async function findStartError(): Promise<RecordingStartError | null> {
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
    // Not known yet counts as connected.
    if (reachability.isConnected !== false) return null;
    const message = t(ERROR_MESSAGES.NO_INTERNET_CONNECTION);
    return { errorType: NETWORK_ERROR, message, log: ["no internet connection", reachability] };
  } catch {
    return { errorType: UNKNOWN_ERROR, message: t(ERROR_MESSAGES.TRANSCRIPT_FAILED) };
  }
}
