import { useEffect, useState } from "react";
import { VoiceRecorderStatusEnum } from "../../../foundation/native/stored/voiceEnums";
import { triggerKeyboardHaptic } from "../../../keyboard-engine/haptics";
import { useVoiceRecorderState } from "../../../services/voice/voiceRecorderStore";

const SECOND_MS = 1000;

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
