import { useInitAppSettings } from "../../../../foundation/settings/appSettingsState";
import { useInitSharedLocalSettings } from "../../../../foundation/state/sharedLocalSettings";
import { useInitUserInfo } from "../../../../services/account/userInfoState";
import { useInitVoiceHistory } from "../../../../services/history/voiceHistoryState";
import { useInitVoiceRetry } from "../../../../services/history/voiceRetryState";
import {
  useInitAdjust,
  useInitAuthInfo,
  useInitClientSettings,
  useInitFuncControlInfo,
  useInitInAppReview,
  useInitKeepActive,
  useInitOnboardingSample,
  useInitUserSettings,
} from "./comingInitialisers";
import { MainAudioInit } from "./MainAudioInit";
import { useInitEventBus } from "./useInitEventBus";
import { useInitMainAppState } from "./useInitMainAppState";

/** Runs while the main app is open, in front or behind. The order matters. */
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
  useInitVoiceRetry();
  useInitFuncControlInfo(true);
  useInitInAppReview();
  useInitKeepActive();
  useInitOnboardingSample();
  return <MainAudioInit />;
}
