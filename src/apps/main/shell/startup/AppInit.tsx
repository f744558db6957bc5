import { useInitAppSettings } from "../../../../foundation/settings/appSettingsState";
import { useInitSharedLocalSettings } from "../../../../foundation/state/sharedLocalSettings";
import { useInitClientSettings } from "../../../../input-methods/settings/clientSettingsActions";
import { useInitAdjust } from "../../../../services/account/attribution/useInitAdjust";
import { useInitFuncControlInfo } from "../../../../services/account/funcControl/funcControlState";
import { useInitUserInfo } from "../../../../services/account/userInfoState";
import { useInitUserSettings } from "../../../../services/account/userSettingsState";
import { useRecoverRecordingsOnForeground } from "../../../../services/history/recoverRecordings";
import { useInitVoiceHistory } from "../../../../services/history/voiceHistoryState";
import { useInitVoiceRetry } from "../../../../services/history/voiceRetryState";
import { useInitInAppReview } from "../../inAppReview/useInitInAppReview";
import { useInitKeepActive } from "../../keepActive/keepActive";
import { useInitOnboardingSample } from "../../onboarding/exercises/onboardingSample";
import { useInitAuthInfo } from "../signIn/authInfo";
import { MainAudioInit } from "./MainAudioInit";
import { useInitEventBus } from "./useInitEventBus";
import { useInitMainAppState } from "./useInitMainAppState";

/**
 * Initialises everything that the main app needs while it is running, even in the background. The
 * effects of these hooks run in this order.
 */
export function AppInit() {
  useInitMainAppState();
  useInitAdjust();
  useInitEventBus();
  useInitAppSettings();
  useInitAuthInfo();
  useInitUserInfo(true);
  useInitUserSettings();
  useInitClientSettings();
  useInitSharedLocalSettings();
  useInitVoiceHistory();
  useRecoverRecordingsOnForeground();
  useInitVoiceRetry();
  useInitFuncControlInfo(true);
  useInitInAppReview();
  useInitKeepActive();
  useInitOnboardingSample();
  return <MainAudioInit />;
}
