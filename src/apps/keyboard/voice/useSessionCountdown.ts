import { useEffect, useState } from "react";
import { VoiceRecorderStatusEnum } from "../../../foundation/native/stored/voiceEnums";
import { triggerKeyboardHaptic } from "../../../keyboard-engine/haptics";
import { useVoiceRecorderState } from "../../../services/voice/voiceRecorderStore";

const SECOND_MS = 1000;

/**
 * Returns the remaining time of a recording, such as "00:42", or "" until one minute before the
 * maximum length is reached.
 */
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
    const endTime = performance.now() + deadline - Date.now();
    const updateCountdown = () =>
      setCountdown(formatMinutesAndSeconds(Math.max(0, endTime - performance.now())));
    updateCountdown();
    const timer = setInterval(updateCountdown, SECOND_MS);
    return () => {
      clearInterval(timer);
      setCountdown("");
    };
  }, [deadline]);
  return countdown;
}

function formatMinutesAndSeconds(milliseconds: number): string {
  const seconds = Math.floor(milliseconds / SECOND_MS);
  return [Math.floor(seconds / 60), seconds % 60]
    .map((part) => String(part).padStart(2, "0"))
    .join(":");
}
