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
import { activateOnIos } from "./activateOnIos";
import { NOTHING, noTargetLanguage, type VoiceActivationResult } from "./voiceActivationResult";

/** What stands in the way of a recording, as far as the phone knows. */
export const readPrerequisites = () =>
  Promise.all([
    readUserInfo(),
    isMicrophoneAllowed(),
    ReachabilityModule.getState(),
    keyboardInputService.isMainAppSuspended(),
  ]);

/** Decides whether a recording can start here and now, and sends the user on where it cannot. */
export class VoiceActivationService {
  /**
   * `isWanted` is asked last: the user may have cancelled while this was finding out.
   * Whoever is in a hurry has asked the phone before the context was there.
   */
  async activateVoiceRecorder(
    context: KeyboardInputContext,
    isWanted = () => true,
    answers = readPrerequisites(),
  ): Promise<VoiceActivationResult> {
    const [user, isPermitted, reachability, isSuspended] = await answers;
    if (IS_IOS) return activateOnIos(context, user, isWanted);
    if (!isWanted()) return NOTHING;
    if (!user?.auth) {
      fireAndForget(openMainApp(TALVORAN_SCHEME.LOGIN));
      return { ...NOTHING, isJumpApp: true };
    }
    const signedIn = { ...NOTHING, isUserLogin: true };
    if (!isPermitted) {
      keyboardInputService.setNeedReinitialization().catch(ignore);
      Linking.openURL(TALVORAN_SCHEME.HOME).catch(ignore);
      return signedIn;
    }
    const allowed = { ...signedIn, isPermissionAccess: true };
    if (reachability.isConnected === false) {
      if (context.hostAppBundleId === TALVORAN_APP_ID) {
        showNotice({ kind: "error", message: t(ERROR_MESSAGES.NO_INTERNET_CONNECTION) });
      } else {
        fireAndForget(openMainApp(TALVORAN_SCHEME.HOME));
      }
      return allowed;
    }
    const isTranslation = context.voiceSessionMode === VoiceSessionModeEnum.TRANSLATION;
    if (isTranslation && !user.translation_settings?.target_languages?.[0]) {
      return { ...allowed, notice: noTargetLanguage() };
    }
    if (isSuspended) {
      fireAndForget(openMainApp(TALVORAN_SCHEME.HOME));
      return allowed;
    }
    fireAndForget(voiceRecorderService.startRecording());
    return { ...allowed, isEnableAudio: true };
  }
}

const openMainApp = (link: string) => keyboardInputService.openURL(link).catch(ignore);

const ignore = () => {};

export const voiceActivationService = new VoiceActivationService();
