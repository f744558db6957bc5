import { useEffect, useState } from "react";
import { VoiceRecorderStatusEnum } from "../../../foundation/native/stored/voiceEnums";
import { triggerKeyboardHaptic } from "../../../keyboard-engine/haptics";
import { useVoiceRecorderState } from "../../../services/voice/voiceRecorderStore";

const SECOND = 1000;

/** What is left of the longest recording there can be, as "00:42"; empty until its last minute. */
export function useSessionCountdown(): string {
  const deadline = useVoiceRecorderState((state) =>
    state.status === VoiceRecorderStatusEnum.RECORDING && state.shouldShowWarning
      ? state.recordingDeadlineTime
      : undefined,
  );
  const [countdown, setCountdown] = useState("");
  useEffect(() => {
    if (!deadline) return;
    triggerKeyboardHaptic();
    const end = performance.now() + deadline - Date.now();
    const show = () => setCountdown(minutesAndSeconds(Math.max(0, end - performance.now())));
    show();
    const timer = setInterval(show, SECOND);
    return () => {
      clearInterval(timer);
      setCountdown("");
    };
  }, [deadline]);
  return countdown;
}

function minutesAndSeconds(milliseconds: number): string {
  const seconds = Math.floor(milliseconds / SECOND);
  return [Math.floor(seconds / 60), seconds % 60]
    .map((part) => String(part).padStart(2, "0"))
    .join(":");
}
