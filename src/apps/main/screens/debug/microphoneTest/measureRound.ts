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

const TIMEOUT = 10_000;

const cancel = () => voiceRecorderService.cancelRecording().catch(() => {});

/** How long a dictation takes from its start to the first sound; it is given up there. */
export function measureRound(round: number): Promise<MicrophoneLatencyResult> {
  const startTime = Date.now();
  return new Promise((resolve) => {
    let firstRippleTime: number | null = null;
    const settle = (error?: string) => {
      clearTimeout(timer);
      subscription.remove();
      const latencyMs = error || firstRippleTime === null ? null : firstRippleTime - startTime;
      resolve({ round, startTime, firstRippleTime, latencyMs, ...(error && { error }) });
    };
    const subscription = microphoneRecorderService.addListener("onAudioRipplesData", (levels) => {
      if (firstRippleTime !== null || levels.length === 0) return;
      firstRippleTime = Date.now();
      // The next round needs the microphone.
      return cancel().then(() => settle());
    });
    const timer = setTimeout(() => {
      if (firstRippleTime !== null) return;
      fireAndForget(cancel());
      settle("timeout (10s)");
    }, TIMEOUT);
    voiceRecorderService.startRecording().then(
      (started) => {
        if (started === false && firstRippleTime === null) settle("startRecording failed");
      },
      () => settle("startRecording failed"),
    );
  });
}

export const stopRound = cancel;
