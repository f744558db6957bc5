import { useInitAppSettings } from "../../foundation/settings/appSettingsState";
import { useInitSharedLocalSettings } from "../../foundation/state/sharedLocalSettings";
import { useInitVoiceHistory } from "../../services/history/voiceHistoryState";
import { useInitVoiceRetry } from "../../services/history/voiceRetryState";
import { useInitEventBus } from "./useInitEventBus";
import { useInitMainAppState } from "./useInitMainAppState";

/** Runs while the main app is open, in front or behind. The order matters. */
export function AppInit() {
  useInitMainAppState();
  useInitEventBus();
  useInitAppSettings();
  useInitSharedLocalSettings();
  useInitVoiceHistory();
  useInitVoiceRetry();
  return null;
}
