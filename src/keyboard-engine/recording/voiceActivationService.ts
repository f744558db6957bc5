import { Linking } from "react-native";
import { TALVORAN_APP_ID } from "../../foundation/configConstants";
import { ERROR_MESSAGES } from "../../foundation/errorMessages";
import { ReachabilityModule } from "../../foundation/native/ReachabilityModule";
import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import { VoiceSessionModeEnum } from "../../foundation/native/stored/voiceEnums";
import { IS_IOS } from "../../foundation/platformConstants";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { t } from "../../i18n/i18n";
import { isMicrophoneAllowed } from "../../services/audio/isMicrophoneAllowed";
import { readUserInfo } from "../../services/auth/userInfo";
import { voiceRecorderService } from "../../services/voice/voiceRecorderService";
import { keyboardInputService } from "../host/keyboardInputService";
import { showNotice } from "../notices/notice";
import { TALVORAN_SCHEME } from "../talvoranScheme";
import { activateVoiceRecorderOnIos } from "./activateVoiceRecorderOnIos";
import {
  createTargetLanguageNotice,
  EMPTY_ACTIVATION_RESULT,
  type VoiceActivationResult,
} from "./voiceActivationResult";

/** Reads what a recording needs: user, microphone permission, network and state of the main app. */
export const readRecordingPrerequisites = () =>
  Promise.all([
    readUserInfo(),
    isMicrophoneAllowed(),
    ReachabilityModule.getState(),
    keyboardInputService.isMainAppSuspended(),
  ]);

/**
 * Starts a recording if everything is ready. Otherwise, opens the main app or provides a notice
 * with the reason.
 */
export class VoiceActivationService {
  /**
   * Starts the recording only if `isStillStarting` returns true, because the user may have cancelled
   * while the prerequisites were being read. To save time, the caller can start reading the
   * prerequisites earlier and pass them here.
   */
  async activateVoiceRecorder(
    context: KeyboardInputContext,
    isStillStarting = () => true,
    prerequisites = readRecordingPrerequisites(),
  ): Promise<VoiceActivationResult> {
    const [user, isPermitted, reachability, isSuspended] = await prerequisites;
    if (IS_IOS) return activateVoiceRecorderOnIos(context, user, isStillStarting);
    if (!isStillStarting()) return EMPTY_ACTIVATION_RESULT;
    if (!user?.auth) {
      fireAndForget(openMainApp(TALVORAN_SCHEME.LOGIN));
      return { ...EMPTY_ACTIVATION_RESULT, isJumpApp: true };
    }
    const signedInResult = { ...EMPTY_ACTIVATION_RESULT, isUserLogin: true };
    if (!isPermitted) {
      keyboardInputService.setNeedReinitialization().catch(ignoreError);
      Linking.openURL(TALVORAN_SCHEME.HOME).catch(ignoreError);
      return signedInResult;
    }
    const permittedResult = { ...signedInResult, isPermissionAccess: true };
    if (reachability.isConnected === false) {
      if (context.hostAppBundleId === TALVORAN_APP_ID) {
        showNotice({ kind: "error", message: t(ERROR_MESSAGES.NO_INTERNET_CONNECTION) });
      } else {
        fireAndForget(openMainApp(TALVORAN_SCHEME.HOME));
      }
      return permittedResult;
    }
    const isTranslation = context.voiceSessionMode === VoiceSessionModeEnum.TRANSLATION;
    if (isTranslation && !user.translation_settings?.target_languages?.[0]) {
      return { ...permittedResult, notice: createTargetLanguageNotice() };
    }
    if (isSuspended) {
      fireAndForget(openMainApp(TALVORAN_SCHEME.HOME));
      return permittedResult;
    }
    fireAndForget(voiceRecorderService.startRecording());
    return { ...permittedResult, isEnableAudio: true };
  }
}

const openMainApp = (url: string) => keyboardInputService.openURL(url).catch(ignoreError);

const ignoreError = () => {};

export const voiceActivationService = new VoiceActivationService();
