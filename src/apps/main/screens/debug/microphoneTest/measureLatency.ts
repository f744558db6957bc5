import { fireAndForget } from "../../../../../foundation/tasks/fireAndForget";
import { microphoneRecorderService } from "../../../../../services/audio/microphoneRecorderService";
import { voiceRecorderService } from "../../../../../services/voice/voiceRecorderService";

export interface MicrophoneLatencyResult {
  round: number;
  startTime: number;
  firstRippleTime: number | null;
  latencyMs: number | null;
  error?: string;
}

const ROUND_TIMEOUT_MS = 10_000;

const cancelRecording = () => voiceRecorderService.cancelRecording().catch(() => {});

/**
 * Measures the time from the start of a dictation to its first audio level, and then cancels the
 * dictation.
 */
export function measureLatency(round: number): Promise<MicrophoneLatencyResult> {
  const startTime = Date.now();
  return new Promise((resolve) => {
    let firstRippleTime: number | null = null;
    const finishRound = (error?: string) => {
      clearTimeout(timer);
      subscription.remove();
      const latencyMs = error || firstRippleTime === null ? null : firstRippleTime - startTime;
      resolve({ round, startTime, firstRippleTime, latencyMs, ...(error && { error }) });
    };
    const subscription = microphoneRecorderService.addListener("onAudioRipplesData", (levels) => {
      if (firstRippleTime !== null || levels.length === 0) return;
      firstRippleTime = Date.now();
      // Start the next round only after the microphone has been released.
      return cancelRecording().then(() => finishRound());
    });
    const timer = setTimeout(() => {
      if (firstRippleTime !== null) return;
      fireAndForget(cancelRecording());
      finishRound("timeout (10s)");
    }, ROUND_TIMEOUT_MS);
    voiceRecorderService.startRecording().then(
      (hasStarted) => {
        if (hasStarted === false && firstRippleTime === null) finishRound("startRecording failed");
      },
      () => finishRound("startRecording failed"),
    );
  });
}

export const stopMeasuring = cancelRecording;
