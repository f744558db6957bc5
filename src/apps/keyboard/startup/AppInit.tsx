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
 * Starts the keyboard's services each time the keyboard appears, and stops them when it hides. The
 * order matters: React first runs the effects of the child component `VoiceInit`, then those of the
 * hooks below from top to bottom, and finally those of the header, the pages and the notices.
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
