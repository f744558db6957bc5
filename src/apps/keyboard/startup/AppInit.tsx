import { useEffect } from "react";
import { useInitInputMethodEngine } from "../../../keyboard-engine/composition/useInitInputMethodEngine";
import { useInitNotice } from "../../../keyboard-engine/notices/notice";
import { useInitVoiceRecorder } from "../../../keyboard-engine/recording/keyboardRecorderHooks";
import { useInitVoiceTooltip } from "../../../keyboard-engine/tips/useInitVoiceTooltip";
import { useInitTrackedTranscript } from "../../../keyboard-engine/transcript/useInitTrackedTranscript";
import { useInitKeyboardSettingsGuide } from "../shell/pages/keyboardSettingsGuide";
import { useInitEventBus } from "../useInitEventBus";
import { syncSharedState } from "./syncSharedState";
import { VoiceInit } from "./VoiceInit";

/**
 * Starts the keyboard at every showing and ends with its hiding. The order
 * counts: first the voice services, which are drawn inside, then these from top
 * to bottom, and last what the header, the pages and the notices do themselves.
 */
export function AppInit() {
  useEffect(syncSharedState, []);
  useInitVoiceRecorder();
  useInitEventBus();
  useInitTrackedTranscript();
  useInitVoiceTooltip();
  useInitNotice();
  useInitInputMethodEngine();
  useInitKeyboardSettingsGuide();
  return <VoiceInit />;
}
